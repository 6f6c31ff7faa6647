import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type * as Platform from '@/platform/analytics/index.node'
import type * as AppState from '@/platform/app-state/index.node'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import * as settings from '@/lib/device/deviceSettings'
import type * as Analytics from './productAnalytics'
import type * as Events from './productEvents'

vi.hoisted(() => void (process.env.EXPO_PUBLIC_ANALYTICS_KEY = 'key'))
// One database for all starts: opening one takes a second.
vi.doMock('@/lib/device/deviceSettings', () => settings)

let platform: typeof Platform
let appState: typeof AppState
let analytics: typeof Analytics
let events: typeof Events

const KEY = 'product-analytics-consent'
const setting = () =>
  settings.deviceSetting({ key: KEY, defaultValue: true, decode: (value) => value !== false })
// A write that is under way cancels reads.
const stored = (consent: boolean) => expect.poll(() => setting().refresh()).toBe(consent)
const delivered = () => platform.deliveredEvents.map(({ name, from }) => [name, from])
const settle = (consent: boolean) =>
  expect
    .poll(() => [analytics.analyticsConsent(), platform.analyticsState.isOptedIn])
    .toEqual([consent, consent])

// Each test is a start of the application: consent and identity live as long as the script.
beforeEach(async () => {
  vi.resetModules()
  platform = (await import('@/platform/analytics')) as unknown as typeof Platform
  appState = (await import('@/platform/app-state')) as unknown as typeof AppState
  events = await import('./productEvents')
  analytics = await import('./productAnalytics')
  await setting().reset().commit()
})
afterEach(() => void vi.restoreAllMocks())

it('keeps what happens before the owner is known, and never gives it to somebody else', async () => {
  analytics.initializeProductAnalytics()
  events.captureProduct('early')
  await settle(true)
  events.captureProduct('anonymous')
  expect(delivered()).toEqual([])
  analytics.bindProductAccount(null)
  analytics.bindProductAccount('ann')
  analytics.bindProductAccount(undefined)
  events.captureProduct('between')
  analytics.bindProductAccount('ben')
  events.captureProduct('last')
  expect(delivered()).toEqual([
    ['early', 'anonymous-1'],
    ['anonymous', 'anonymous-1'],
    ['sign_in_completed', 'ann'],
    ['last', 'ben'],
  ])
})

it('says where an event comes from, whatever the event says itself', async () => {
  analytics.initializeProductAnalytics()
  analytics.bindProductAccount('ann')
  await settle(true)
  events.captureProduct('seen', { platform: 'other', screen: 'home' }, 'id')
  expect(platform.deliveredEvents[0]!.properties).toMatchObject({
    event_id: 'id',
    platform: 'android',
    screen: 'home',
    channel: 'embedded',
    release: '1.4.0 (57)',
  })
})

it('keeps at most 100 events', async () => {
  analytics.initializeProductAnalytics()
  for (let i = 1; i <= 101; i += 1) events.captureProduct(`event-${i}`)
  await settle(true)
  analytics.bindProductAccount(null)
  expect(platform.deliveredEvents.map(({ name }) => name).slice(98)).toEqual([
    'event-99',
    'event-100',
  ])
})

it('drops what waits when the learner refuses, and starts with new events when they agree', async () => {
  analytics.initializeProductAnalytics()
  events.captureProduct('old')
  await settle(true)
  analytics.setAnalyticsConsent(false)
  events.captureProduct('refused')
  await settle(false)
  await stored(false)
  analytics.setAnalyticsConsent(true)
  await settle(true)
  analytics.bindProductAccount(null)
  events.captureProduct('new')
  expect(delivered()).toEqual([['new', expect.stringMatching(/^anonymous/)]])
})

it('remembers the last answer of several', async () => {
  analytics.setAnalyticsConsent(true)
  analytics.setAnalyticsConsent(false)
  await stored(false)
  analytics.initializeProductAnalytics()
  await settle(false)
})

it('stores a refusal at the next chance when it could not be stored', async () => {
  const database = await getDeviceDatabase()
  analytics.initializeProductAnalytics()
  await settle(true)
  const write = vi.spyOn(database, 'writeTransaction').mockRejectedValue(new Error('full'))
  const heard = vi.fn()
  analytics.subscribeAnalyticsConsent(heard)
  analytics.setAnalyticsConsent(false)
  // Once for the answer, once for the failure.
  await expect.poll(() => heard).toHaveBeenCalledTimes(2)
  write.mockRestore()
  await stored(true)
  appState.simulateAppState('background')
  await stored(false)
})
