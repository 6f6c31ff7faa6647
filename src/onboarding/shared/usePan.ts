import { useState } from 'react'
import { PanResponder } from 'react-native'
import type { PanResponderGestureState } from 'react-native'
import { dragEnd } from '@/platform/drag-end'
import { useStableActions } from '@/ui/useStableActions'

/** Offsets since the finger came down, and its speeds in points for a millisecond. */
export type Pan = { dx: number; dy: number; vx: number; vy: number; durationMs: number }

type PanListeners = {
  /** `y` is where the view was touched, from its top. */
  onGrant(y: number | undefined): void
  onMove(pan: Pan): void
  onRelease(pan: Pan): void
  /** Something else has taken the touch. */
  onTerminate(): void
}

type PanClaim = {
  atStart: boolean
  /** How far a touch outside of buttons must move before it counts as a pan. */
  after: number
  /** How far a touch on a button must move before the pan takes it over. */
  fromButtonsAfter?: number
}

/** A resting finger sends no events, so its last speed would still be reported when it is lifted. */
const RESTING_AFTER_MS = 120

/** The props that make a view follow a finger. `claim` is read once. */
export function usePan(claim: PanClaim, listeners: PanListeners) {
  const latest = useStableActions(listeners)
  return useState(() => createResponder(claim, latest).panHandlers)[0]
}

function createResponder(claim: PanClaim, listeners: PanListeners) {
  // The responder counts from its grant, and forgets the way up to there.
  let lead = { dx: 0, dy: 0 }
  let grantedAt = 0
  let movedAt = 0
  const takesAfter = (distance: number, { dx, dy }: PanResponderGestureState) => {
    const takes = Math.max(Math.abs(dx), Math.abs(dy)) > distance
    if (takes) lead = { dx, dy }
    return takes
  }
  const panOf = ({ dx, dy, vx, vy }: PanResponderGestureState): Pan => ({
    dx: lead.dx + dx,
    dy: lead.dy + dy,
    ...(Date.now() - movedAt > RESTING_AFTER_MS ? { vx: 0, vy: 0 } : { vx, vy }),
    durationMs: Date.now() - grantedAt,
  })
  return PanResponder.create({
    onStartShouldSetPanResponder() {
      lead = { dx: 0, dy: 0 }
      return claim.atStart
    },
    onMoveShouldSetPanResponder: (_, gesture) => takesAfter(claim.after, gesture),
    onMoveShouldSetPanResponderCapture: (_, gesture) =>
      takesAfter(claim.fromButtonsAfter ?? Infinity, gesture),
    onPanResponderGrant({ nativeEvent }) {
      grantedAt = movedAt = Date.now()
      listeners.onGrant(nativeEvent.locationY)
    },
    onPanResponderMove(_, gesture) {
      movedAt = Date.now()
      listeners.onMove(panOf(gesture))
    },
    onPanResponderRelease(_, gesture) {
      dragEnd.swallowClick()
      listeners.onRelease(panOf(gesture))
    },
    onPanResponderTerminate: () => listeners.onTerminate(),
  })
}
