/*
 * Drives the animated values of the progress ring. Each new step or count first puts all values in
 * a starting position, then either leaves them there or plays a celebration towards the new state.
 * ringCelebration makes the choice, from the transition and the last step number seen, which is
 * kept in a ref across renders.
 */
import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import { Animated } from 'react-native'
import { clamp01 } from '@/lib/interpolation'
import { FEED_RING_PRESENTATION as RING } from '@/ui/clip-geometry/clipPresentation'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { FeedTransition } from '../FeedTaskCapsule'
import { EASE_OUT, play, springTo, timeTo, useAnimatedNumber } from '../motion'
import { FEED_MODE_MOTION } from './feedModeMotion'
import { ringCelebration } from './ringCelebration'
import type { RingCelebration } from './ringCelebration'

type Ring = { current: number; total: number; transition: FeedTransition | null; animate: boolean }

const { spring, progressMs } = FEED_MODE_MOTION

export function useRingMotion({ current, total, transition, animate }: Ring) {
  const reduced = useReducedMotion({ assumed: false })
  const ratio = clamp01(current / total)
  const done = current >= total ? 1 : 0
  const displayedRatio = useAnimatedNumber(ratio)
  const doneBlend = useAnimatedNumber(done)
  const checkScale = useAnimatedNumber(done)
  const ringScale = useAnimatedNumber(1)
  const knownHalo = useAnimatedNumber(0)
  const actionHalo = useAnimatedNumber(0)
  // A step that is already there at mount counts as seen, so opening the page doesn't celebrate it
  // again.
  const seenSeq = useRef(transition?.seq ?? 0)

  // Sets all six values, so whatever an interrupted celebration left half way, such as a halo, is
  // gone.
  const rest = (at: { ratio: number; done: number }) => {
    displayedRatio.setValue(at.ratio)
    doneBlend.setValue(at.done)
    checkScale.setValue(at.done)
    ringScale.setValue(1)
    knownHalo.setValue(0)
    actionHalo.setValue(0)
  }
  const pop = (scale: number, duration: number) =>
    Animated.sequence([timeTo(ringScale, scale, { duration }), springTo(ringScale, 1, spring)])
  const widen = (halo: Animated.Value, duration: number) =>
    timeTo(halo, 1, { duration, easing: EASE_OUT })

  const celebrate = (celebration: RingCelebration) => {
    if (celebration === 'over goal') return [pop(RING.overGoalPopScale, RING.overGoalPopMs)]
    if (celebration === 'advance') {
      return [
        pop(RING.advancePopScale, RING.advancePopMs),
        widen(transition?.mastered ? knownHalo : actionHalo, RING.advanceHaloMs),
      ]
    }
    // What is left is the goal. The blend and the check have delays of their own, as all the parts
    // are handed to play together.
    const blend = { delay: RING.doneBlendDelayMs, duration: RING.doneBlendMs, easing: EASE_OUT }
    return [
      pop(RING.goalPopScale, RING.goalPopMs),
      widen(knownHalo, RING.goalHaloMs),
      timeTo(doneBlend, 1, blend),
      springTo(checkScale, 1, { ...spring, delay: RING.checkPopDelayMs }),
    ]
  }

  const decide = useEffectEvent(() => {
    const celebration =
      transition && ringCelebration(transition, { seenSeq: seenSeq.current, current, total })
    // Noted after the choice, which compares with the older number, and also when nothing is
    // played. A step that came while animate was off is therefore not made up for once it is on.
    if (transition) seenSeq.current = transition.seq
    if (!celebration || !animate || reduced) return rest({ ratio, done })
    // From 7 to 8 of 10 the ring is put at 0.7 and grows to 0.8. Past the goal it starts full and
    // done, so only the pop is seen.
    rest({ ratio: clamp01(transition.from / total), done: celebration === 'over goal' ? 1 : 0 })
    return play(
      timeTo(displayedRatio, ratio, { duration: progressMs, easing: EASE_OUT }),
      ...celebrate(celebration),
    )
  })
  // By its number: a host that builds the same step anew must not cut the celebration short.
  const seq = transition?.seq
  // What play returns becomes the cleanup of the effect. A layout effect runs before painting, so
  // the starting position is in place by then.
  useLayoutEffect(() => decide(), [current, total, seq, animate])

  return { ratio, displayedRatio, doneBlend, checkScale, ringScale, knownHalo, actionHalo }
}
