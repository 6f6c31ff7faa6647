import { useEffectEvent, useLayoutEffect } from 'react'
import type { ReactNode } from 'react'
import { Animated } from 'react-native'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { play, springTo, timeTo, useAnimatedNumber } from '../motion'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'
import { schedule } from './schedule'

const PARTS = {
  headline: { delayMs: LAYOUT.headlineDelayMs, fadeMs: LAYOUT.heroFadeMs, rise: 12 },
  card: { delayMs: LAYOUT.card1DelayMs, fadeMs: LAYOUT.cardFadeMs, rise: 16 },
  dock: { delayMs: LAYOUT.dockDelayMs, fadeMs: LAYOUT.dockFadeMs, rise: 12 },
}

type EntranceProps = {
  part: keyof typeof PARTS
  /** A new one plays it again. */
  runKey: string
  children: ReactNode
}

/** A part of a closing page fades in and rises at its turn. With less motion it only waits its turn. */
export function Entrance({ part, runKey, children }: EntranceProps) {
  const { delayMs, fadeMs, rise } = PARTS[part]
  const reduced = useReducedMotion({ assumed: false })
  const opacity = useAnimatedNumber(LAYOUT.hiddenOpacity)
  const translateY = useAnimatedNumber(rise)

  const enter = useEffectEvent(() => {
    if (reduced) {
      opacity.setValue(LAYOUT.visibleOpacity)
      translateY.setValue(0)
    } else {
      play(
        timeTo(opacity, LAYOUT.visibleOpacity, { duration: fadeMs }),
        springTo(translateY, 0, LAYOUT.settleSpring),
      )
    }
  })
  useLayoutEffect(() => {
    opacity.setValue(LAYOUT.hiddenOpacity)
    translateY.setValue(rise)
    return schedule([[delayMs, () => enter()]])
  }, [runKey, delayMs, rise, opacity, translateY])

  return <Animated.View style={{ opacity, transform: [{ translateY }] }}>{children}</Animated.View>
}
