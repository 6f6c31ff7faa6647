/*
 * Runs one out, hold and back movement on a single Animated.Value when the nonce changes to a
 * positive number while allowed, and returns that value for the caller to bind.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { playUnlessReduced } from '@/feed/hints/playUnlessReduced'

const { peekOffset, peekOutMs, peekHoldMs, peekBackMs } = nativeVisualTokens.feedHints

/** An offset that nudges to the left at each new nonce. One that can't be played then is dropped. */
export function useSidewaysPeek(nonce: number, { allowed }: { allowed: boolean }): Animated.Value {
  const [offset] = useState(() => new Animated.Value(0))
  const seen = useRef(nonce)
  useEffect(() => {
    const isNew = nonce !== seen.current
    // Recorded before the checks, so a nonce that comes while not allowed stays used up when
    // allowed turns true later.
    seen.current = nonce
    if (!isNew || !allowed || nonce <= 0) return
    const easing = Easing.out(Easing.cubic)
    const move = (toValue: number, duration: number, delay = 0) =>
      Animated.timing(offset, { toValue, duration, delay, easing, useNativeDriver })
    const peek = Animated.sequence([move(peekOffset, peekOutMs), move(0, peekBackMs, peekHoldMs)])
    const stop = playUnlessReduced(peek)
    return () => {
      stop()
      // Cleanup also runs when allowed turns false midway, and a halted peek could otherwise stay
      // off centre.
      offset.setValue(0)
    }
  }, [nonce, allowed, offset])
  return offset
}
