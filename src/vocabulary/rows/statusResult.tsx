// How a row answers a change of its status: a bubble flies into the dot, which swells into a pill.
import { useEffect, useEffectEvent, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { t } from '@/i18n/translator'
import type { StudyStatus } from '@/learning/study/reads/StudySnapshot'
import { useNativeDriver } from '@/platform/animation-driver'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { StatusCaption } from './StatusCaption'
import { WORD_PROGRESS_LABELS } from './wordLabels'
import { STATUS_FILLS } from './wordRowParts'

type Phase = 'flight' | 'caption' | null

const { cueSize, cueIcon, dotSize, dotInset, resultFlightMs, resultIconFade } =
  nativeVisualTokens.wordSwipe
const FLIGHT_START = { x: -8, y: -9 }

/** Gives what lies over the row while it answers, and null otherwise. */
export function useStatusResult(status: StudyStatus, reduced: boolean) {
  const [state, setState] = useState({ status, phase: null as Phase, flightRequested: false })
  if (state.status !== status) {
    const phase = state.flightRequested && !reduced ? 'flight' : 'caption'
    setState({ status, phase, flightRequested: false })
  }
  const goOn = (phase: Phase) => () =>
    setState((now) => (now.status === status ? { ...now, phase } : now))
  const result = state.phase && (
    <View key={status} className="pointer-events-none absolute inset-0 items-end justify-center">
      {state.phase === 'flight' ? (
        <FlightBubble status={status} onDone={goOn('caption')} />
      ) : (
        <StatusCaption
          label={t(WORD_PROGRESS_LABELS[status])}
          color={STATUS_FILLS[status]}
          reduced={reduced}
          onDone={goOn(null)}
        />
      )}
    </View>
  )
  return { result, requestFlight: () => setState((now) => ({ ...now, flightRequested: true })) }
}

function FlightBubble({ status, onDone }: { status: StudyStatus; onDone: () => void }) {
  const [progress] = useState(() => new Animated.Value(0))
  const land = useEffectEvent(onDone)
  useEffect(() => {
    const flight = Animated.timing(progress, {
      toValue: 1,
      duration: resultFlightMs,
      easing: Easing.out(Easing.cubic),
      useNativeDriver,
      isInteraction: false,
    })
    flight.start(({ finished }) => finished && land())
    return () => flight.stop()
  }, [progress])
  const over = (outputRange: number[], end = 1) =>
    progress.interpolate({ inputRange: [0, end], outputRange, extrapolate: 'clamp' })
  const transform = [
    { translateX: over([FLIGHT_START.x, 0]) },
    { translateY: over([FLIGHT_START.y, 0]) },
    { scale: over([1, dotSize / cueSize]) },
  ]
  return (
    <Animated.View testID="status-flight" aria-hidden style={[styles.bubble, { transform }]}>
      <View className={cn('flex-1 items-center justify-center rounded-full', STATUS_FILLS[status])}>
        <Animated.View style={{ opacity: over([1, 0], resultIconFade) }}>
          <BrandIcon
            name={status === 'mastered' ? 'state.check' : 'action.reset'}
            size={cueIcon}
            className="text-canvas"
          />
        </Animated.View>
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  bubble: { width: cueSize, height: cueSize, marginRight: dotInset + (dotSize - cueSize) / 2 },
})
