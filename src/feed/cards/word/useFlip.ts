import { useLayoutEffect } from 'react'
import { Easing } from 'react-native'
import type { Animated } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { EASE_OUT, between, play, timeTo, useAnimatedNumber } from '../motion'

const CARD = nativeVisualTokens.wordFlashcard
const TURN = { duration: CARD.flipDurationMs, easing: Easing.inOut(Easing.cubic) }
const CROSS_FADE = { duration: CARD.flipReducedDurationMs, easing: EASE_OUT }
/** The last moment of the front, just before the card is seen from its edge. */
const EDGE_ON = 0.4999

/** The looks of the two faces and of the card behind them, as the card turns to its side. */
export function useFlip({ showsBack }: { showsBack: boolean }) {
  const reduced = useReducedMotion({ assumed: false })
  const progress = useAnimatedNumber(0)
  useLayoutEffect(
    () => play(timeTo(progress, Number(showsBack), reduced ? CROSS_FADE : TURN)),
    [progress, showsBack, reduced],
  )
  const { deckPeekOpacity: rest, deckPeekFlipDip: dip } = CARD
  return {
    peek: { opacity: byHalves(progress, [rest, rest * (1 - dip), rest]) },
    front: reduced ? { opacity: between(progress, 1, 0) } : turning(progress, 'front'),
    back: reduced ? { opacity: progress } : turning(progress, 'back'),
  }
}

function turning(progress: Animated.Value, side: 'front' | 'back') {
  const isFront = side === 'front'
  return {
    opacity: progress.interpolate({
      inputRange: [EDGE_ON, 0.5],
      outputRange: isFront ? [1, 0] : [0, 1],
      extrapolate: 'clamp',
    }),
    transform: [
      { perspective: CARD.flipPerspective },
      {
        rotateY: progress.interpolate({
          inputRange: [0, 0.5, 1],
          outputRange: isFront ? ['0deg', '90deg', '90deg'] : ['-90deg', '-90deg', '0deg'],
        }),
      },
      { scale: byHalves(progress, [1, CARD.flipMidScale, 1]) },
    ],
  }
}

const byHalves = (progress: Animated.Value, outputRange: number[]) =>
  progress.interpolate({ inputRange: [0, 0.5, 1], outputRange })
