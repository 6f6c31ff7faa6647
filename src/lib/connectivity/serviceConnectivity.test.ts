import { onlineManager } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state'
import { simulateNetwork } from '@/platform/network'
import { deviceEnvironment } from '@/lib/device/deviceEnvironment'
import { httpFetch } from '@/lib/http/httpFetch'
import {
  checkServiceConnectivity,
  getServiceConnectivitySnapshot as snapshot,
  recheckServiceConnectivity,
  startServiceConnectivityObserver,
} from './serviceConnectivity'

const WIFI = { type: 'WIFI', isConnected: true }
const NONE = { type: 'NONE', isConnected: false }
let probed: string[]
let answer: (url: string) => Response | Promise<Response>
let stop = () => {}

const pass = (ms = 1) => vi.advanceTimersByTimeAsync(ms)
const ok = () => new Response(null)
const state = () => [snapshot().status, onlineManager.isOnline()]

beforeEach(async () => {
  vi.useFakeTimers({ now: vi.getRealSystemTime() })
  probed = []
  answer = ok
  vi.stubGlobal('fetch', async (input: string | Request) => {
    const url = typeof input === 'string' ? input : input.url
    probed.push(new URL(url).hostname.split('.')[0]!)
    return answer(url)
  })
  stop = startServiceConnectivityObserver()
  await pass()
  probed = []
})
afterEach(async () => {
  answer = ok
  simulateNetwork(WIFI)
  await pass(10_000)
  await recheckServiceConnectivity()
  stop()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('blocks at once without a network, and lets requests through when it is back', async () => {
  expect(state()).toEqual(['available', true])
  simulateNetwork(NONE)
  expect(state()).toEqual(['unavailable', false])
  expect(snapshot().probes.map(({ ok }) => ok)).toEqual([false, false])
  await expect(httpFetch('https://api.pelto.test/v1/me')).rejects.toThrow()
  expect(probed).toEqual([])

  simulateNetwork({ ...NONE, isConnected: true })
  await pass()
  expect(state()).toEqual(['available', true])
  expect(deviceEnvironment()).toMatchObject({ connected: true, servicesAvailable: true })
  expect((await httpFetch('https://api.pelto.test/v1/me')).status).toBe(200)
})

it('gives a failed service a second chance, but not when the learner is waiting', async () => {
  let failures = 0
  answer = (url) => {
    if (!url.includes('media') || failures > 0) return ok()
    failures += 1
    return new Response(null, { status: 503 })
  }
  const automatic = checkServiceConnectivity()
  await pass(350)
  expect((await automatic).status).toBe('available')
  expect(probed).toEqual(['api', 'media', 'media'])

  failures = 0
  expect((await recheckServiceConnectivity()).status).toBe('unavailable')
  expect(probed.slice(3)).toEqual(['api', 'media'])
})

it('believes an answer that takes long: a slow line is no outage', async () => {
  answer = () => new Promise((resolve) => setTimeout(resolve, 12_000, ok()))
  const automatic = checkServiceConnectivity()
  await pass(25_000)
  expect((await automatic).status).toBe('available')

  answer = () => new Promise(() => {})
  void checkServiceConnectivity()
  await pass(21_000)
  expect(snapshot().status).toBe('unavailable')
})

it('shares a running check, and drops the results of an overtaken one', async () => {
  const slow = Promise.withResolvers<Response>()
  answer = () => slow.promise
  const first = checkServiceConnectivity()
  expect(checkServiceConnectivity()).toBe(first)
  await pass()
  answer = ok
  const forced = checkServiceConnectivity({ force: true })
  await pass()
  expect((await forced).status).toBe('available')
  slow.resolve(new Response(null, { status: 500 }))
  await first
  expect([snapshot().status, probed.length]).toEqual(['available', 4])
})

it('asks the system again before it tells the learner that there is no network', async () => {
  simulateNetwork(NONE)
  expect((await recheckServiceConnectivity()).status).toBe('unavailable')
  expect(probed).toEqual([])
})

it('looks again by itself while it blocks, since an outage ends without an event', async () => {
  answer = () => new Response(null, { status: 503 })
  await recheckServiceConnectivity()
  simulateAppState('background')
  await pass(60_000)
  expect(probed).toHaveLength(2)
  simulateAppState('active')
  await pass(60_000)
  expect(state()).toEqual(['unavailable', false])
  answer = ok
  await pass(10_000)
  expect(state()).toEqual(['available', true])
  probed = []
  await pass(60_000)
  expect(probed).toEqual([])
})

it("doesn't take being cut off in the background for an outage, and looks for a real one on return", async () => {
  const leave = async () => {
    simulateAppState('background')
    simulateNetwork(NONE)
    answer = () => Promise.reject(new TypeError('fetch failed'))
    await httpFetch('https://api.pelto.test/v1/me').catch(() => {})
    await pass(2000)
    expect(state()).toEqual(['available', true])
    answer = ok
    simulateAppState('active')
    await pass()
  }
  await leave()
  simulateNetwork(WIFI) // the system takes a moment to let the application back
  await pass(2000)
  expect(state()).toEqual(['available', true])

  await leave()
  await pass(2000)
  expect(state()).toEqual(['unavailable', false])
  simulateAppState('background')
  simulateNetwork(WIFI)
  await pass()
  expect(state()).toEqual(['available', true])
  simulateAppState('active')
})

it('begins a check anew that the learner has left the application in', async () => {
  answer = () => new Promise(() => {})
  void checkServiceConnectivity()
  await pass(6000)
  simulateAppState('background')
  answer = ok
  simulateAppState('active')
  await pass(15_000)
  expect(snapshot().status).toBe('available')
})

it('checks again after a change of network, on return, and after failed requests, not too often', async () => {
  const count = async (cause: () => unknown, waitMs = 0) => {
    await pass(waitMs)
    probed = []
    await cause()
    await pass()
    return probed.length
  }
  simulateNetwork(WIFI)
  expect(await count(() => simulateNetwork(WIFI))).toBe(0)
  expect(await count(() => simulateNetwork({ ...WIFI, type: 'CELLULAR' }))).toBe(2)
  const age = Date.now() - snapshot().lastCheckedAtMs
  expect(await count(() => simulateAppState('active'), 14_998 - age)).toBe(0)
  expect(await count(() => simulateAppState('active'), 1)).toBe(2)

  const failingRequest = async () => {
    answer = () => Promise.reject(new TypeError('fetch failed'))
    await httpFetch('https://api.pelto.test/v1/me').catch(() => {})
    answer = ok
  }
  expect(await count(failingRequest)).toBe(3)
  expect(await count(failingRequest, 9000)).toBe(1)
  expect(await count(failingRequest, 1000)).toBe(3)
})
