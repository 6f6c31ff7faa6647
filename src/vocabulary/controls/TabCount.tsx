import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { debugLog } from '@/lib/telemetry/debugLog'
import { useNativeDriver } from '@/platform/animation-driver'
import { cn } from '@/ui/classNames'
import { Text, type TextProps } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'

type TabCountProps = {
  value: number | null
  digits: number
  animate: boolean
  className: string
  testID: string
}

type Roll = {
  from: number
  to: number
  direction: 1 | -1
  enter: Animated.Value
  exit: Animated.Value
}

const { hiddenOpacity, enterMs, enterDelayMs, exitMs, enterEasing, exitEasing } =
  nativeVisualTokens.numberTransition

/** Wider than one digit. */
const UNKNOWN = '…'

/** A number that rolls up when it grows, and down when it shrinks. */
export function TabCount(props: TabCountProps) {
  const { value, digits, className, testID } = props
  const [height, setHeight] = useState(0)
  const roll = useRoll(props, height)
  const rolledIn = roll && {
    opacity: height > 0 ? 1 : 0,
    transform: [{ translateY: between(roll.enter, roll.direction * height, 0) }],
  }
  return (
    <View
      testID={testID}
      aria-hidden
      // Its end is mostly empty, and a long label on a small phone needs the room.
      className="pointer-events-none -mr-0.5 overflow-hidden"
      onLayout={({ nativeEvent: { layout } }) => layout.height > 0 && setHeight(layout.height)}
    >
      <Figure testID={`${testID}-measure`} className="opacity-0">
        {value === null && digits === 1 ? UNKNOWN : '0'.repeat(digits)}
      </Figure>
      {roll && (
        <Animated.View
          testID={`${testID}-previous`}
          style={[
            StyleSheet.absoluteFill,
            {
              opacity: between(roll.exit, 1, hiddenOpacity),
              transform: [{ translateY: between(roll.exit, 0, -roll.direction * height) }],
            },
          ]}
        >
          <Figure className={className}>{roll.from}</Figure>
        </Animated.View>
      )}
      <Animated.View testID={`${testID}-current`} style={[StyleSheet.absoluteFill, rolledIn]}>
        <Figure className={className}>{value ?? UNKNOWN}</Figure>
      </Animated.View>
    </View>
  )
}

// At the start of the room that is kept for it: at its end, a short count reads as the next tab's.
const Figure = ({ className, ...text }: TextProps) => (
  <Text
    {...text}
    typography="body"
    weight="medium"
    numberOfLines={1}
    className={cn('tabular-nums', className)}
  />
)

const between = (progress: Animated.Value, start: number, end: number) =>
  progress.interpolate({ inputRange: [0, 1], outputRange: [start, end] })

function useRoll({ value, animate, testID: counter }: TabCountProps, height: number): Roll | null {
  const reducedMotion = useReducedMotion({ assumed: true })
  const mayRoll = animate && !reducedMotion
  const [shown, setShown] = useState<{ value: number | null; roll: Roll | null }>({
    value,
    roll: null,
  })
  if (shown.value !== value) setShown({ value, roll: mayRoll ? rollOf(shown.value, value) : null })
  else if (shown.roll && !mayRoll) setShown({ value, roll: null })
  const { roll } = shown
  const measured = height > 0

  useEffect(
    () => debugLog('tab_count', 'value', { counter, value, animate, reducedMotion, measured }),
    [counter, value, animate, reducedMotion, measured],
  )
  useEffect(() => {
    if (!roll) return
    if (height === 0) return debugLog('tab_count', 'waiting_for_layout', { counter })
    const running = animationOf(roll)
    debugLog('tab_count', 'started', { counter, from: roll.from, to: roll.to })
    running.start(({ finished }) => {
      debugLog('tab_count', finished ? 'finished' : 'cancelled', { counter })
      if (finished) setShown((now) => (now.roll === roll ? { ...now, roll: null } : now))
    })
    return () => running.stop()
  }, [roll, height, counter])
  return roll
}

function rollOf(from: number | null, to: number | null): Roll | null {
  if (from === null || to === null) return null
  return {
    from,
    to,
    direction: to > from ? 1 : -1,
    enter: new Animated.Value(0),
    exit: new Animated.Value(0),
  }
}

function animationOf({ enter, exit }: Roll) {
  const toEnd = { toValue: 1, useNativeDriver, isInteraction: false }
  enter.setValue(0)
  exit.setValue(0)
  return Animated.parallel([
    Animated.timing(enter, {
      ...toEnd,
      duration: enterMs,
      delay: enterDelayMs,
      easing: Easing.bezier(...enterEasing),
    }),
    Animated.timing(exit, { ...toEnd, duration: exitMs, easing: Easing.bezier(...exitEasing) }),
  ])
}
