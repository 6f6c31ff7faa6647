export type ShadowStop = { offset: number; opacity: number }

/** Opacities move in whole steps of a byte. */
export const shadowOpacity = (alphaByte: number, share: number): number =>
  Math.floor(alphaByte * share) / 255

/**
 * The fade of a straight edge, bent around a corner: the same profile along the radius, which
 * begins `halfExtent` inside the corner's arc and ends as far outside it.
 */
export function roundedShadowStops(
  radius: number,
  halfExtent: number,
  positions: readonly number[],
  alphas: readonly number[],
  alphaByte: number,
): ShadowStop[] {
  const opacityAt = (index: number) => shadowOpacity(alphaByte, alphas[index] ?? 0)
  const start = (Math.max(radius, 0.00001) - halfExtent) / (radius + halfExtent)
  if (start > 0) {
    return [
      { offset: 0, opacity: shadowOpacity(alphaByte, 1) },
      ...positions.map((position, index) => ({
        offset: start + (1 - start) * position,
        opacity: opacityAt(index),
      })),
    ]
  }
  // The profile begins before the centre of the corner: what lies before it is cut off.
  const cut = start / (start - 1)
  const next = positions.findIndex((position) => position > cut)
  const before = Math.max(0, next - 1)
  const [from, to] = [positions[before] ?? 0, positions[next] ?? 1]
  const [a, b] = [alphas[before] ?? 0, alphas[next] ?? 0]
  const atCentre = to === from ? b : a + ((b - a) * (cut - from)) / (to - from)
  return [
    { offset: 0, opacity: shadowOpacity(alphaByte, atCentre) },
    ...positions.slice(next).map((position, index) => ({
      offset: (position - cut) / (1 - cut),
      opacity: opacityAt(next + index),
    })),
  ]
}
