/*
 * Plays a short "+1" message whenever `seq` rises above the highest number seen so far. The effect
 * compares `seq` with a ref, then fades and moves the chip in, holds it and fades it out through
 * two animated values. With reduced motion the number is noted but the chip stays invisible.
 */
import { useEffect, useRef } from 'react'
import { Animated, Easing, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { FEED_RING_PRESENTATION as RING } from '@/ui/clip-geometry/clipPresentation'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { EASE_OUT, play, timeTo, useAnimatedNumber } from '../motion'

const ENTER = { duration: RING.masteryToastInMs, easing: EASE_OUT }
/**
 * The delay is the time the chip stays readable, as it starts counting when the entrance is over.
 */
const LEAVE = {
  delay: RING.masteryToastHoldMs,
  duration: RING.masteryToastOutMs,
  easing: Easing.in(Easing.cubic),
}

/** Shows for a moment under the capsule, once for each new number above 0. */
export function MasteryPulseChip({ seq }: { seq: number }) {
  useTranslation()
  const reduced = useReducedMotion({ assumed: false })
  const opacity = useAnimatedNumber(0)
  const translateY = useAnimatedNumber(0)
  const seenSeq = useRef(0)

  // Opacity goes to 0 first, so a run that was cut short can't leave the chip half visible. The
  // number is noted before the check for reduced motion, or switching that setting off later would
  // play an old message. A jump from 1 to 3 plays once.
  useEffect(() => {
    opacity.setValue(0)
    if (seq <= seenSeq.current) return
    seenSeq.current = seq
    if (reduced) return
    translateY.setValue(RING.masteryToastTravel)
    return play(
      Animated.sequence([timeTo(opacity, 1, ENTER), timeTo(opacity, 0, LEAVE)]),
      timeTo(translateY, 0, ENTER),
    )
  }, [seq, reduced, opacity, translateY])

  // This must stay below the hooks, which have to run in the same order at every render.
  if (seq <= 0) return null
  return (
    <View testID="feed-mastery-pulse" className="pointer-events-none absolute top-[26px]">
      <Animated.View style={{ opacity, transform: [{ translateY }] }}>
        <View className="flex-row items-center gap-1 rounded-full bg-known-soft px-2 py-0.5">
          <BrandIcon
            name="state.check"
            weight="bold"
            size={nativeVisualTokens.iconSize.whisperIcon}
            className="text-known"
            aria-hidden
          />
          <Text typography="micro" weight="semibold" className="text-known-text">
            {t('已掌握 +1')}
          </Text>
        </View>
      </Animated.View>
    </View>
  )
}
