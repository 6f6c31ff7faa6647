// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { State, type PanGestureConfig } from 'react-native-gesture-handler'
import { useSharedValue } from 'react-native-reanimated'
import { beforeEach, expect, it, vi } from 'vitest'
import { usePagerDrag } from './usePagerDrag'

type Point = readonly [x: number, y: number]
type Callback = keyof PanGestureConfig & `on${string}`

const manager = vi.hoisted(() => ({ activate: vi.fn(), fail: vi.fn() }))
vi.mock('react-native-gesture-handler', async (actual) => ({
  ...(await actual()),
  usePanGesture: (config: PanGestureConfig) => config,
  GestureStateManager: manager,
}))
beforeEach(() => vi.clearAllMocks())
const isActivated = () => manager.activate.mock.calls.length > 0
const hasFailed = () => manager.fail.mock.calls.length > 0

/**
 * An activated gesture is active there from the next move on, which still comes with the state before.
 * If the finger leaves without one, the gesture is finalized and was never active.
 */
function swipeOnIphone(config: PanGestureConfig, [down, ...moves]: readonly Point[]) {
  let state: State = State.BEGAN
  const send = (callback: Callback, [x, y]: Point, more = {}) => {
    const touch = { absoluteX: x, absoluteY: y }
    const event = { handlerTag: 1, state, ...touch, allTouches: [touch], ...more }
    ;(config[callback] as ((event: unknown) => void) | undefined)?.(event)
  }
  send('onTouchesDown', down!)
  for (const move of moves) {
    const becomesActive = isActivated()
    send('onTouchesMove', move)
    if (hasFailed()) break
    if (!becomesActive) continue
    state = State.ACTIVE
    send('onUpdate', move)
  }
  const end = { canceled: hasFailed() }
  if (state === State.ACTIVE) send('onDeactivate', moves.at(-1)!, end)
  send('onFinalize', moves.at(-1)!, end)
}

it.each<{ what: string; points: readonly Point[]; drags: readonly number[] }>([
  {
    what: 'follows a slanting swipe',
    points: [
      [0, 300],
      [2, 288],
      [12, 282],
      [20, 200],
    ],
    drags: [90],
  },
  {
    what: 'follows a flick of a single move',
    points: [
      [0, 300],
      [5, 240],
    ],
    drags: [50],
  },
  {
    what: 'leaves a swipe along the other axis',
    points: [
      [0, 300],
      [30, 290],
      [40, 200],
    ],
    drags: [],
  },
])('$what on an iPhone', async ({ points, drags }) => {
  const onEnd = vi.fn<Parameters<typeof usePagerDrag>[0]['onEnd']>()
  const { result } = renderHook(() =>
    usePagerDrag({
      isSideways: false,
      enabled: true,
      position: useSharedValue(0),
      distance: useSharedValue(0),
      onBegin: () => {},
      onEnd,
    }),
  )
  swipeOnIphone(result.current as PanGestureConfig, points)
  await Promise.resolve() // the gesture's thread tells the script's
  expect(onEnd.mock.calls.map(([{ isCanceled, distance }]) => !isCanceled && distance)).toEqual(
    drags,
  )
})
