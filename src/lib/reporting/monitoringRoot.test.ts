import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { simulateMediaTransfer } from '@/platform/media-transfers'
import { monitoringReports, monitoringStarts } from '@/platform/monitoring'
import { prepareBreadcrumb, prepareEvent } from '@/platform/monitoring/prepareEvent'
import { NetworkRequestError } from '@/lib/errors/requestErrors'
import { setDebugLogWriter } from '@/lib/telemetry/debugLog'
import {
  addDiagnosticBreadcrumb,
  beginUserWait,
  captureFault,
  recordDuration,
  setTelemetryUser,
} from '@/lib/telemetry/monitoring'
import './monitoringRoot' // installs the sinks
import { sanitizeRecord, sanitizeText } from '@/lib/telemetry/redaction'
import { captureProduct } from './productEvents'

const count = () => monitoringReports.length

beforeEach(() => {
  setDebugLogWriter(undefined)
  monitoringReports.length = 0
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

it('reports the same fault once a minute', () => {
  const report = () => captureFault({ domain: 'auth', code: 'x' })
  report()
  vi.advanceTimersByTime(59_999)
  report()
  expect(count()).toBe(1)
  vi.advanceTimersByTime(1)
  report()
  expect(count()).toBe(2)
  for (let i = 0; i < 128; i += 1) captureFault({ domain: 'many', code: String(i) })
  report()
  expect(count()).toBe(131)
})

it('reports a fault with what tells it apart, and no everyday failure', () => {
  captureFault({ domain: 'a', code: 'net', error: new NetworkRequestError(null) })
  const error = new Error('broken')
  const extra = { accessToken: 't', tried: 2, list: [1] }
  captureFault({ domain: 'a', code: 'b', error, tags: { surface: 7 }, extra })
  expect(monitoringReports).toMatchObject([
    {
      what: 'error',
      error,
      level: 'error',
      fingerprint: ['a', 'b'],
      tags: {
        platform: 'android',
        app_state: 'active',
        fault_domain: 'a',
        fault_code: 'b',
        surface: '7',
      },
      extra: { accessToken: '[redacted]', tried: 2 },
    },
  ])
  expect(monitoringReports[0]!.extra).not.toHaveProperty('list')
})

it.each([
  ['Authorization: bearer abc.def "x"', 'Authorization: Bearer [redacted] "x"'],
  ['got eyJhbGci.eyJzdWI.c2ln here', 'got [redacted-jwt] here'],
  ['course eyJzdWI.c2lnbmF0dXJlLW9mLWl0, not eyJz.s', 'course [redacted-jwt], not eyJz.s'],
  [
    'guest_0b5c1a52-5a0e-4f0a-9d3c-6f4d2b1c0e9f left guest_feed',
    'guest_[redacted] left guest_feed',
  ],
  ['https://a.test/?ticket=XYZ&lang=en', 'https://a.test/?ticket=[redacted]&lang=en'],
  ['?access_token=abc&playback=grant', '?access_token=[redacted]&playback=[redacted]'],
  ['x'.repeat(1500), 'x'.repeat(1000)],
])('takes secrets out of "%.40s"', (text, redacted) => {
  expect(sanitizeText(text)).toBe(redacted)
})

it('keeps the first 24 fields', () => {
  const many = Object.fromEntries(Array.from({ length: 25 }, (_, i) => [`field${i}`, i]))
  expect(Object.keys(sanitizeRecord(many))).toHaveLength(24)
})

it('takes secrets out of an error and of what caused it before they are sent', () => {
  setTelemetryUser({ id: 'ann' })
  const values = [{ value: 'failed ?token=a' }, { value: 'caused by Bearer b' }]
  const event = prepareEvent(
    { exception: { values }, request: { url: 'https://a.test/?code=c' } },
    monitoringStarts[0]!,
  )
  setTelemetryUser(null)
  expect(event).toEqual({
    user: { id: 'ann' },
    exception: {
      values: [{ value: 'failed ?token=[redacted]' }, { value: 'caused by Bearer [redacted]' }],
    },
  })
})

it.each([
  [{ type: 'http', data: { url: 'https://a.test' } }, null],
  [{ category: 'console' }, null],
  [{ category: 'ui.click' }, { category: 'ui.click' }],
  [
    { category: 'navigation', data: { from: '/', to: '/sso-callback?code=c' } },
    { category: 'navigation', data: { from: '/', to: '/sso-callback' } },
  ],
])('records %j as %j', (breadcrumb, recorded) => {
  expect(prepareBreadcrumb(breadcrumb)).toEqual(recorded)
})

it('leaves breadcrumbs of what the learner did, without the words', () => {
  captureProduct('screen_viewed', { screen: 'home', feed_visit_id: 'v' })
  captureProduct('feed_view_summary', { watch_ms: 1 })
  captureProduct('feed_unavailable')
  addDiagnosticBreadcrumb({ category: 'network', message: 'GET ?token=a' })
  expect(monitoringReports).toEqual([
    {
      what: 'breadcrumb',
      category: 'product',
      message: 'screen_viewed',
      level: 'info',
      data: { screen: 'home' },
    },
    { what: 'breadcrumb', category: 'product', message: 'feed_unavailable', level: 'warning' },
    { what: 'breadcrumb', category: 'network', message: 'GET ?token=[redacted]', level: 'info' },
  ])
})

it('groups durations by words, not by numbers', () => {
  recordDuration('d', 5, { endpoint: 'e', status: 503, operation_ms: 120, attempt_id: 'a' })
  expect(monitoringReports[0]!.attributes).toEqual({
    platform: 'android',
    dev_revision: expect.stringMatching(/^DEV /),
    app_state: 'active',
    endpoint: 'e',
    status: 503,
  })
})

it.each([
  { name: 'video.first_frame.wait', ms: 1000, outcome: 'ready', budget: 'met' },
  { name: 'video.first_frame.wait', ms: 1001, outcome: 'ready', budget: 'missed' },
  { name: 'course.open.duration', ms: 2000, outcome: 'ready', budget: 'met' },
  { name: 'course.open.duration', ms: 1, outcome: 'unavailable', budget: 'missed' },
  { name: 'course.open.duration', ms: 1, outcome: 'cancelled', budget: undefined },
])('judges $name after $ms ms, $outcome: $budget', ({ name, ms, outcome, budget }) => {
  const wait = beginUserWait(name, { surface: 'home' })
  wait.stage('load')
  vi.advanceTimersByTime(ms)
  wait.finish({ outcome })
  const [trace, duration] = monitoringReports
  const operation = name.replace(/\.(wait|duration)$/, '')
  expect(trace).toMatchObject({
    tags: { surface: 'home', outcome },
    stages: [`start ${operation}.load load`, `end ${operation}.load load`],
    hasEnded: true,
  })
  expect((trace!.attributes as Record<string, unknown>).wait_budget).toBe(budget)
  expect(duration).toMatchObject({ what: 'duration', name, milliseconds: ms })
})

it('measures what the player downloads by itself', () => {
  simulateMediaTransfer({ durationMs: 9, foreground: true, outcome: 'complete', status: 206 })
  expect(monitoringReports).toMatchObject([
    {
      name: 'client.request.duration',
      milliseconds: 9,
      attributes: { endpoint: 'media.range', status: 206 },
    },
  ])
})

it("redacts an event's message and the texts in its extra fields", () => {
  const event = { message: 'Bearer abc', extra: { sent: [{ url: '/a?ticket=abc' }], status: 401 } }
  expect(prepareEvent(event, { redact: sanitizeText, user: () => null })).toEqual({
    message: 'Bearer [redacted]',
    extra: { sent: [{ url: '/a?ticket=[redacted]' }], status: 401 },
  })
})

// In quadratic time this takes half an hour.
it('redacts megabytes that only begin like tokens', () => {
  expect(sanitizeText('eyJ-'.repeat(700_000))).toHaveLength(1000)
})
