import type { KanaStrokeMetric } from '@/course/syllabary/kanaStrokeImage'

/** One stroke after the pen has come `travelled` units from its start, which may be off either end. */
export function strokeFrame({ length, step, points }: KanaStrokeMetric, travelled: number) {
  'worklet'
  const drawn = Math.min(length, Math.max(0, travelled))
  const lastSegment = points.length - 2
  const segment = Math.min(lastSegment, Math.floor(drawn / step))
  const segmentEnd = segment === lastSegment ? length : (segment + 1) * step
  const share = (drawn - segment * step) / (segmentEnd - segment * step)
  const [fromX, fromY] = points[segment]!
  const [toX, toY] = points[segment + 1]!
  return {
    drawn,
    pen: { x: fromX + (toX - fromX) * share, y: fromY + (toY - fromY) * share },
    isGrowing: travelled > 0 && travelled < length,
  }
}
