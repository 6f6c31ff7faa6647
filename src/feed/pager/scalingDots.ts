import { SCALING_DOTS_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'

const { maxWindowDots, maxViewportWidth, activeSlotWidth, slotWidth } = SCALING_DOTS_PRESENTATION

export type DotState = 'active' | 'full' | 'mid' | 'edge' | 'hidden'

/** `total` and `activeIndex` count a leading card. */
export type DotsPosition = { total: number; activeIndex: number; hasLeadingCard?: boolean }

export function scalingDotsViewportWidth(count: number): number {
  if (count <= 1) return 0
  return count > maxWindowDots ? maxViewportWidth : activeSlotWidth + (count - 1) * slotWidth
}

/** One dot for each clip, and how far the row is shifted to keep the active one in the window. */
export function scalingDots({ total, activeIndex, hasLeadingCard }: DotsPosition) {
  const firstPage = hasLeadingCard ? 1 : 0
  const count = Math.max(0, total - firstPage)
  const active = Math.max(0, activeIndex - firstPage)
  const start = Math.max(0, Math.min(count - maxWindowDots, active - 2))
  const hasMoreBefore = start > 0
  const hasMoreAfter = start + maxWindowDots < count

  const stateOf = (dot: number): DotState => {
    const place = dot - start
    if (dot + firstPage === activeIndex) return 'active'
    if (place < 0 || place >= maxWindowDots) return 'hidden'
    if ((place === 0 && hasMoreBefore) || (place === 4 && hasMoreAfter)) return 'edge'
    if ((place === 1 && hasMoreBefore) || (place === 3 && hasMoreAfter)) return 'mid'
    return 'full'
  }
  return {
    dots: Array.from({ length: count }, (_, dot) => ({
      page: dot + firstPage,
      state: stateOf(dot),
    })),
    shift: start * slotWidth,
    windowWidth: scalingDotsViewportWidth(count) || activeSlotWidth,
  }
}
