import { kanaStrokeReaders, type KanaStrokeDrawing } from '@/course/syllabary/kanaStrokeImage'

/** A drawing that a learner follows with a finger. */
export type TracingImage = { target: string; read: () => KanaStrokeDrawing }

/** The drawings that lessons can ask for. Each kana is the id of its own. */
export const courseTracingImages: ReadonlyMap<string, TracingImage> = new Map(
  [...kanaStrokeReaders].map(([kana, read]) => [kana, { target: kana, read }]),
)
