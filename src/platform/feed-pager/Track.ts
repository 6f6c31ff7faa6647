export type Axis = 'x' | 'y'
/** 1 is towards the next page. */
export type Direction = 1 | -1

export const directionOf = (distance: number): Direction => (distance > 0 ? 1 : -1)

/** What the pages lie on. Positions count pages, from 0. */
export type Track = {
  /** The length of a page, in pixels. */
  length(): number
  /** The height of the footer's message, as a share of a page. */
  footerShare(): number
  /** The current position, also in the middle of a slide. */
  position(): number
  jump(position: number): void
  /** `onArrive` isn't called when a jump or another slide comes first. */
  slide(position: number, onArrive: () => void): void
}

/** In pages. `origin` is how far from its page the track was when the finger took it. */
export type DragRoom = { index: number; origin: number; back: number; ahead: number }

/** Where no page follows, the track gives way by at most this share. */
const STRETCH_SHARE = 0.16

/** The track's position under a finger that has gone so many pages. */
export function dragged(distance: number, { index, origin, back, ahead }: DragRoom): number {
  'worklet'
  const offset = origin + distance
  const free = offset > 0 ? ahead : back
  const beyond = Math.max(0, Math.abs(offset) - free)
  const stretch = (STRETCH_SHARE * beyond) / (beyond + STRETCH_SHARE)
  return index + Math.sign(offset) * (Math.min(Math.abs(offset), free) + stretch)
}

const MIN_SLIDE_MS = 160
const WHOLE_PAGE_SLIDE_MS = 300
/** Starts as fast as a finger lets go. */
export const SLIDE_CURVE = [0.2, 0.7, 0.3, 1] as const

export const slideMs = (distance: number): number =>
  MIN_SLIDE_MS + (WHOLE_PAGE_SLIDE_MS - MIN_SLIDE_MS) * Math.min(1, Math.abs(distance))
