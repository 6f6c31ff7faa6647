import { directionOf } from '../Track'
import type { Axis, Direction } from '../Track'

export type WheelTurn = { x: number; y: number; time: number }
export type WheelStep = { axis: Axis; direction: Direction }

/** After such a silence a new gesture begins. */
const SILENCE_MS = 200
const STEP_DISTANCE = 30
/** No second step comes sooner. */
const STEP_GAP_MS = 250
/** A mouse's notches are at least this large, and all alike. A fling's tail only ever shrinks. */
const NOTCH = 50

/**
 * Makes single steps of the wheel's events. A trackpad sends them for a second or more after the
 * fingers have left it, and all of that is one page.
 */
export function createWheelGestures(): (turn: WheelTurn) => WheelStep | undefined {
  let lastTime = -Infinity
  let sum = { x: 0, y: 0 }
  let taken: (WheelStep & { time: number; size: number; peak: number; low: number }) | undefined

  const beginsAnew = ({ x, y, time }: WheelTurn, size: number): boolean => {
    if (time - lastTime > SILENCE_MS) return true
    if (!taken) return false
    const isNotch = size >= NOTCH && taken.low === size && taken.peak === size
    const isNewPush = taken.low < taken.peak / 2 && size > 2 * taken.low + 10
    const along = taken.axis === 'x' ? x : y
    const isReversed = along * taken.direction < -10
    taken.low = size > taken.peak ? size : Math.min(taken.low, size)
    taken.peak = Math.max(taken.peak, size)
    const isAlike = taken.size === size
    return time - taken.time >= STEP_GAP_MS && ((isNotch && isAlike) || isNewPush || isReversed)
  }

  return (turn) => {
    const size = Math.max(Math.abs(turn.x), Math.abs(turn.y))
    if (beginsAnew(turn, size)) {
      sum = { x: 0, y: 0 }
      taken = undefined
    }
    lastTime = turn.time
    if (taken) return undefined
    sum = { x: sum.x + turn.x, y: sum.y + turn.y }
    const axis = Math.abs(sum.x) > Math.abs(sum.y) ? 'x' : 'y'
    if (Math.abs(sum[axis]) < STEP_DISTANCE) return undefined
    const step = { axis, direction: directionOf(sum[axis]) } as const
    taken = { ...step, time: turn.time, size, peak: size, low: size }
    return step
  }
}
