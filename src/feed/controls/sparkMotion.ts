/*
 * Drives the spark's scale, opacity and turn, both for single gestures and for an idle loop. play
 * stops the running gesture before it starts another, so one gesture at a time moves the three
 * values. startIdling walks through ROUND with timers, plays each gesture through that same play,
 * rests after the last, and begins again. Its caller must keep the returned function and call it
 * to end the loop, since stop and rest leave the timers running.
 */
import { Animated } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { aiMotion } = nativeVisualTokens.feedHints

type SparkGesture = 'blink' | 'glance' | 'double-blink' | 'perk'

/** Each wait is a little different, so that the spark never looks like a machine. */
const ROUND: readonly {
  gesture: SparkGesture
  waitMs: number
  /**
   * The most that can be added to waitMs; a random share of it is drawn before each gesture.
   */
  jitterMs: number
  /**
   * How long the loop leaves the gesture alone before the next wait begins.
   */
  lastsMs: number
}[] = [
  {
    gesture: 'blink',
    waitMs: aiMotion.blinkWaitMinMs,
    jitterMs: aiMotion.blinkWaitJitterMs,
    lastsMs: aiMotion.blinkDurationMs,
  },
  {
    gesture: 'glance',
    waitMs: aiMotion.glanceWaitMinMs,
    jitterMs: aiMotion.glanceWaitJitterMs,
    lastsMs: aiMotion.glanceDurationMs,
  },
  {
    gesture: 'double-blink',
    waitMs: aiMotion.doubleBlinkWaitMinMs,
    jitterMs: aiMotion.doubleBlinkWaitJitterMs,
    lastsMs: aiMotion.doubleBlinkDurationMs,
  },
]

/** The spark's animations: single gestures, and the idle loop that is made of them. */
export function createSpark() {
  const values = {
    scale: new Animated.Value(aiMotion.sparkRestScale),
    opacity: new Animated.Value(aiMotion.sparkFullOpacity),
    /** 1 is a quarter turn, after which the spark looks the same. */
    turn: new Animated.Value(0),
  }
  let running: Animated.CompositeAnimation | undefined

  // The duration is for the whole movement and is split evenly: 300 ms over two steps gives each
  // 150 ms.
  const move = (value: Animated.Value, duration: number, ...steps: number[]) =>
    Animated.sequence(
      steps.map((toValue) =>
        Animated.timing(value, {
          toValue,
          duration: duration / steps.length,
          useNativeDriver,
        }),
      ),
    )
  const pop = (duration: number) =>
    move(values.scale, duration, aiMotion.sparkPopScale, aiMotion.sparkRestScale)
  // Each blink is a dim and a return, so times = 2 makes four steps, each a quarter of the
  // duration, and ends at full opacity.
  const blink = (duration: number, times: number) =>
    move(
      values.opacity,
      duration,
      ...Array.from({ length: times }, () => [
        aiMotion.sparkDimOpacity,
        aiMotion.sparkFullOpacity,
      ]).flat(),
    )
  const gestures: Record<SparkGesture, () => Animated.CompositeAnimation> = {
    blink: () =>
      Animated.parallel([pop(aiMotion.blinkDurationMs), blink(aiMotion.blinkDurationMs, 1)]),
    glance: () =>
      Animated.parallel([
        pop(aiMotion.glanceDurationMs),
        move(values.turn, aiMotion.glanceDurationMs, 1),
      ]),
    'double-blink': () => blink(aiMotion.doubleBlinkDurationMs, 2),
    perk: () =>
      Animated.parallel([
        pop(aiMotion.perkDurationMs),
        move(values.turn, aiMotion.perkDurationMs, 1),
      ]),
  }

  // Halts the movement but leaves the values where they are; rest also puts them back.
  const stop = () => running?.stop()
  const play = (gesture: SparkGesture) => {
    stop()
    // A glance or perk leaves turn at 1, and animating from 1 to 1 would show nothing. Going back
    // to 0 after a finished turn can't be seen, as the spark looks the same in both positions.
    values.turn.setValue(0)
    running = gestures[gesture]()
    running.start()
  }
  return {
    values,
    play,
    stop,
    /** Stands still at once. */
    rest() {
      stop()
      values.scale.setValue(aiMotion.sparkRestScale)
      values.opacity.setValue(aiMotion.sparkFullOpacity)
      values.turn.setValue(0)
    },
    startIdling(): () => void {
      let timer: ReturnType<typeof setTimeout>
      const next = (index: number): void => {
        // An index past the last entry means the round is over: after autoRestMs it starts from 0
        // again.
        const step = ROUND[index]
        if (!step) {
          timer = setTimeout(() => next(0), aiMotion.autoRestMs)
          return
        }
        const wait = step.waitMs + Math.round(Math.random() * step.jitterMs)
        // One variable is enough because each timeout sets the next only once it has fired, so at
        // most one is pending and clearTimeout ends the whole chain.
        timer = setTimeout(() => {
          play(step.gesture)
          timer = setTimeout(() => next(index + 1), step.lastsMs)
        }, wait)
      }
      next(0)
      return () => {
        clearTimeout(timer)
        stop()
      }
    },
  }
}
