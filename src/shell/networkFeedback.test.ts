import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { networkFeedbackPolicy } from '@/lib/connectivity/networkFeedbackPolicy'
import { setDeviceForeground, setDeviceNetwork } from '@/lib/device/deviceEnvironment'
import { startNetworkFeedback } from './networkFeedback'

let durations: number[] = []
let stop: () => void

const reconnect = () => {
  setDeviceNetwork('wifi', false)
  setDeviceNetwork('wifi', true)
}

beforeAll(() => void vi.useFakeTimers()) // once: the quiet time is counted across the tests
const start = () => {
  stop = startNetworkFeedback(({ duration }) => {
    durations.push(duration)
    return () => {}
  })
}
beforeEach(() => {
  durations = []
  start()
})
afterEach(() => {
  stop()
  vi.advanceTimersByTime(60_000) // past the quiet time after a notice
})

it('shows no notice when no screen has failed for lack of the network', () => {
  reconnect()
  expect(durations).toEqual([])
  networkFeedbackPolicy.registerNetworkChangeNotices()
})

it('tells that the network is back, and not again when it comes and goes', () => {
  reconnect()
  vi.advanceTimersByTime(8_000)
  reconnect()
  setDeviceForeground(true)
  expect(durations).toEqual([3000])
})

it.each([
  { away: 1_000, shown: [3000, 2000], why: 'the rest is shown' },
  { away: 4_000, shown: [3000], why: 'nothing is left of it' },
])('after $away ms in the background $why', ({ away, shown }) => {
  reconnect()
  setDeviceForeground(false)
  vi.advanceTimersByTime(away)
  setDeviceForeground(true)
  setDeviceForeground(false)
  setDeviceForeground(true)
  expect(durations).toEqual(shown)
})

it('goes on with the rest when the providers above are built anew', () => {
  reconnect()
  for (const pause of [100, 200]) {
    stop()
    vi.advanceTimersByTime(pause)
    start()
  }
  expect(durations).toEqual([3000, 2900, 2700])
})

it('keeps the notice for a learner who comes back in time', () => {
  setDeviceForeground(false)
  reconnect()
  expect(durations).toEqual([])
  vi.advanceTimersByTime(500)
  setDeviceForeground(true)
  expect(durations).toEqual([2500])
})
