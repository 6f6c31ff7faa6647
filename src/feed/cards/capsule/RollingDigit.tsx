/*
 * Shows a number and, on a new step, rolls the old one out while the new one rolls in and flashes.
 * `useOutgoingValue` decides during render whether there is an old number to roll away. The layout
 * effect then sets `roll` and `flash` to 1 and runs them down to 0, and every position and opacity
 * is derived from these two. At 0 the new number stands at rest.
 */
import { useLayoutEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { cn } from '@/ui/classNames'
import { FEED_RING_PRESENTATION as RING } from '@/ui/clip-geometry/clipPresentation'
import { Text } from '@/ui/Text'
import type { TextWeight } from '@/ui/Text'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { EASE_OUT, between, play, timeTo, useAnimatedNumber } from '../motion'
import { FEED_MODE_MOTION } from './feedModeMotion'

/**
 * A roll needs a higher `transitionSeq` and a `previousValue` that is neither null nor equal to
 * `value`.
 */
type RollingDigitProps = {
  value: number
  previousValue: number | null
  transitionSeq: number
  /** The direction in which the old number leaves. */
  direction: 'up' | 'down'
  tone: keyof typeof TONES
}

type Look = { weight: TextWeight; color: string }

/**
 * `satisfies` checks the looks without widening the keys, so `tone` accepts just these four names.
 */
const TONES = {
  known: { weight: 'semibold', color: 'text-known-text' },
  urgent: { weight: 'semibold', color: 'text-action-text' },
  muted: { weight: 'medium', color: 'text-ink-tertiary' },
  normal: { weight: 'medium', color: 'text-ink-secondary' },
} as const satisfies Record<string, Look>

const DIGIT_WIDTH = 8

/** A whole number that rolls in over its previous value with each new step, and lights up. */
export function RollingDigit(props: RollingDigitProps) {
  const { value, transitionSeq, direction, tone } = props
  const outgoing = useOutgoingValue(props)
  const reduced = useReducedMotion({ assumed: false })
  /** The share of the way that the new number still has to go. */
  const roll = useAnimatedNumber(0)
  const flash = useAnimatedNumber(0)

  // Setting the start values before paint keeps the new number from flashing up in its final
  // place. `transitionSeq` is a dependency because two steps may have the same outgoing number.
  // Without a roll both values go straight to 0.
  useLayoutEffect(() => {
    const rolls = outgoing !== null && !reduced
    roll.setValue(Number(rolls))
    flash.setValue(Number(rolls))
    if (!rolls) return
    return play(
      timeTo(roll, 0, { duration: FEED_MODE_MOTION.numberMs, easing: EASE_OUT }),
      timeTo(flash, 0, { delay: RING.flashHoldMs, duration: RING.flashFadeMs, easing: EASE_OUT }),
    )
  }, [outgoing, transitionSeq, reduced, roll, flash])

  // For 'down' the old number moves from 0 to one height below, while the new one comes from one
  // height above. 'up' flips both signs.
  const travel = direction === 'down' ? RING.numberRollHeight : -RING.numberRollHeight
  const leaving = { opacity: roll, transform: [{ translateY: between(roll, travel, 0) }] }
  const arriving = {
    opacity: between(roll, 1, 1 - RING.rollFadeWeight),
    transform: [{ translateY: between(roll, 0, -travel) }],
  }
  // The longer number sets the width: from 9 to 10 it is two digits, or 16.
  const digits = Math.max(String(value).length, String(outgoing ?? '').length)
  return (
    <View
      className="overflow-hidden"
      style={{ height: RING.numberRollHeight, minWidth: digits * DIGIT_WIDTH }}
    >
      {outgoing !== null && (
        <Animated.View aria-hidden style={[StyleSheet.absoluteFill, leaving]}>
          <Digits value={outgoing} {...TONES.muted} />
        </Animated.View>
      )}
      <Animated.View style={arriving}>
        <Digits value={value} {...TONES[tone]} />
        {outgoing !== null && (
          <Animated.View aria-hidden style={[StyleSheet.absoluteFill, { opacity: flash }]}>
            <Digits value={value} {...(tone === 'known' ? TONES.known : TONES.urgent)} />
          </Animated.View>
        )}
      </Animated.View>
    </View>
  )
}

/** The number that the latest change rolled away, if it rolled. A step that was there at first never does. */
function useOutgoingValue({ value, previousValue, transitionSeq, direction }: RollingDigitProps) {
  // State is set during render, so React renders again before painting and no frame shows a stale
  // outgoing number. Comparing keys ends that loop, as the second pass finds its own key.
  const key = [value, previousValue, transitionSeq, direction].join()
  // Starting with the current key and step is what keeps a step present at mounting from rolling.
  const [seen, setSeen] = useState({ key, transitionSeq, outgoing: null as number | null })
  if (seen.key !== key) {
    // A change without a newer step clears the outgoing number, and the value is then simply
    // replaced.
    const rolls = transitionSeq > seen.transitionSeq && previousValue !== value
    setSeen({ key, transitionSeq, outgoing: rolls ? previousValue : null })
  }
  return seen.outgoing
}

function Digits({ value, weight, color }: Look & { value: number }) {
  return (
    <Text typography="caption" weight={weight} className={cn('text-center tabular-nums', color)}>
      {value}
    </Text>
  )
}
