import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { currentTraceSampleRate, observeTraceSamplingConfig } from './traceSampling'

const HOUR = 3_600_000
const DAY = 24 * HOUR
const KEY = 'monitoring-trace-sampling'
const cache = deviceSetting<unknown>({ key: KEY, defaultValue: null, decode: (value) => value })

let answer: unknown
let fetches = 0
let now = 0
let stop = () => {}

beforeEach(async () => {
  await cache.reset().commit()
  // Later than all that the test before has left. Timers go on: the database needs them.
  now += 2 * DAY
  vi.spyOn(Date, 'now').mockImplementation(() => now)
  fetches = 0
  vi.stubGlobal('fetch', async () => {
    fetches += 1
    if (answer === undefined) throw new TypeError('fetch failed')
    return Response.json(answer)
  })
})
afterEach(() => {
  stop()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const wait = (ms: number) => void (now += ms)
const rateBecomes = (rate: number) => expect.poll(currentTraceSampleRate).toBe(rate)
const start = () => void (stop = observeTraceSamplingConfig())

it('takes the rate of the server for a day, then the default again', async () => {
  answer = { traceSampleRate: 0.5 }
  start()
  await rateBecomes(0.5)
  wait(DAY - 1)
  expect(currentTraceSampleRate()).toBe(0.5)
  wait(1)
  expect(currentTraceSampleRate()).toBe(0.1)
})

it.each([1.5, -0.1, '0.5', undefined])('ignores the rate %j', async (traceSampleRate) => {
  answer = { traceSampleRate }
  start()
  await expect.poll(() => fetches).toBe(1)
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(currentTraceSampleRate()).toBe(0.1)
})

it('starts from what it knew, unless that is too old', async () => {
  answer = undefined
  await cache.set({ traceSampleRate: 0.9, expiresAt: Date.now() }).commit()
  start()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(currentTraceSampleRate()).toBe(0.1)
  stop()
  await cache.set({ traceSampleRate: 0.3, expiresAt: Date.now() + HOUR }).commit()
  start()
  await rateBecomes(0.3)
})

it('asks at most once a minute, and writes an unchanged rate only to keep it alive', async () => {
  answer = { traceSampleRate: 0.7 }
  start()
  const expiry = async () => ((await cache.refresh()) as { expiresAt?: number } | null)?.expiresAt
  const written = Date.now() + DAY
  await expect.poll(expiry).toBe(written)

  wait(59_999)
  simulateAppState('active')
  expect(fetches).toBe(1)
  wait(6 * HOUR)
  simulateAppState('active')
  await expect.poll(() => fetches).toBe(2)
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(await expiry()).toBe(written)
  wait(7 * HOUR)
  simulateAppState('active')
  await expect.poll(expiry).toBe(Date.now() + DAY)
})
