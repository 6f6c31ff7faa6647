import { KANA_STROKES, STROKE_STEP, STROKE_VIEW_BOX } from './kanaStrokes.generated'

/** How one kana is written. Lengths are in units of the view box. */
export type KanaStrokeDrawing = {
  viewBox: string
  /** SVG path data, in the order of writing. */
  paths: string[]
  /** One for each path. */
  metrics: KanaStrokeMetric[]
}

export type KanaStrokeMetric = {
  length: number
  /** From each point along the stroke to the next. Only the last one, the stroke's end, is nearer. */
  step: number
  points: [x: number, y: number][]
}

/** By character: the kana of one sign, each followed by its katakana. */
export const kanaStrokeReaders: ReadonlyMap<string, () => KanaStrokeDrawing> = new Map(
  Object.entries(KANA_STROKES).map(([kana, packed]) => {
    let drawing: KanaStrokeDrawing | undefined
    return [kana, () => (drawing ??= unpack(packed))]
  }),
)

export const kanaStrokeImage = (character: string): KanaStrokeDrawing | undefined =>
  kanaStrokeReaders.get(character)?.()

/** The drawings are kept as texts, so that starting the application builds none of them. */
function unpack(packed: string): KanaStrokeDrawing {
  const strokes = JSON.parse(packed) as { path: string; length: number; points: number[] }[]
  return {
    viewBox: STROKE_VIEW_BOX,
    paths: strokes.map(({ path }) => path),
    metrics: strokes.map(({ length, points }) => ({
      length,
      step: STROKE_STEP,
      points: Array.from({ length: points.length / 2 }, (_, index) => [
        points[2 * index]!,
        points[2 * index + 1]!,
      ]),
    })),
  }
}
