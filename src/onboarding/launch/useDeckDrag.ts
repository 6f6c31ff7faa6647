/*
 * Turns a pan into the offset at which the deck is drawn and, on release, into at most one swipe.
 * The first move past the threshold fixes the axis for the whole pan. A release without a swipe
 * hands its offset to the frame loop, which shrinks it to nothing.
 */
import { useRef, useState } from 'react'
import { clamp, easeOutCubic } from '@/lib/interpolation'
import { useFrameLoop } from '@/onboarding/shared/useFrameLoop'
import { usePan } from '@/onboarding/shared/usePan'
import type { Pan } from '@/onboarding/shared/usePan'
import type { DeckDrag } from './launchDeckSlots'
import type { LaunchGeometry } from './launchGeometry'
import type { Axis, Direction } from './launchPosition'
import { AXIS_AFTER, axisOf, swipeOf } from './swipes'

export type DeckSwipe = { axis: Axis; dir: Direction; carried: number }

type DragListeners = { onHold(held: boolean): void; onSwipe(swipe: DeckSwipe): void }

const CLAIM = { atStart: false, after: AXIS_AFTER, fromButtonsAfter: 10 }
const SNAP_BACK_MS = 200
const NO_TAP_FOR_MS = 240

/** Follows a finger on the deck. A drag ends in a swipe, or snaps back. */
export function useDeckDrag(geometry: LaunchGeometry, { onHold, onSwipe }: DragListeners) {
  const [drag, setDrag] = useState<DeckDrag | null>(null)
  const [snapsFrom, setSnapsFrom] = useState<DeckDrag | null>(null)
  const axis = useRef<Axis>(undefined)
  // Before a first drag, the time since -Infinity is infinite, so `wasJustDragged` is false.
  const releasedAt = useRef(-Infinity)

  const dragOf = (along: Axis, { dx, dy }: Pan): DeckDrag => ({
    axis: along,
    dx: clamp(dx, -geometry.cardWidth, geometry.cardWidth),
    dy: clamp(dy, -geometry.sweepY, geometry.sweepY),
  })

  const panHandlers = usePan(CLAIM, {
    onGrant() {
      axis.current = undefined
      onHold(true)
      // Stops a snap-back that still runs, or its frames would overwrite the new drag.
      setSnapsFrom(null)
    },
    onMove(pan) {
      // Only an unset axis is filled, so a finger that strays later cannot turn the drag.
      axis.current ??= axisOf(pan)
      if (axis.current) setDrag(dragOf(axis.current, pan))
    },
    onRelease(pan) {
      onHold(false)
      // The move that won the touch may have been its last.
      const along = axis.current ?? axisOf(pan)
      if (!along) return setDrag(null)
      // Set before the swipe is judged, so that a drag that snaps back counts as just dragged too.
      releasedAt.current = Date.now()
      const swipe = swipeOf(along, pan, geometry)
      if (!swipe) return setSnapsFrom(dragOf(along, pan))
      setDrag(null)
      onSwipe({ axis: along, ...swipe })
    },
    onTerminate() {
      onHold(false)
      setDrag(null)
    },
  })

  useFrameLoop(snapsFrom !== null, (elapsedMs) => {
    if (!snapsFrom) return
    const left = 1 - easeOutCubic(elapsedMs / SNAP_BACK_MS)
    setDrag(left > 0 ? { ...snapsFrom, dx: snapsFrom.dx * left, dy: snapsFrom.dy * left } : null)
    // The loop ends only here or at a new touch, so the easing has to reach exactly 1.
    if (left === 0) setSnapsFrom(null)
  })

  const wasJustDragged = () => Date.now() - releasedAt.current < NO_TAP_FOR_MS
  return { drag, panHandlers, wasJustDragged }
}
