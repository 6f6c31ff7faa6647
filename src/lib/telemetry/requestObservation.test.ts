/*
 * Checks `observeRequest` by what it sends out: mocks take the place of the duration and
 * breadcrumb sinks, an array collects the debug log, and the request tests read what arrived
 * there. Fake timers make the phase lengths exact. `observedRoute` is tested by itself, as a plain
 * mapping from URL to route name.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setDebugLogWriter, type DebugFields } from './debugLog'
import { setBreadcrumbSink, setDurationSink } from './monitoring'
import { observedRoute, observeRequest } from './requestObservation'

const duration = vi.fn()
const breadcrumb = vi.fn()
const answer = (status: number) => new Response(null, { status })

beforeEach(() => {
  vi.useFakeTimers()
  setDurationSink(duration)
  setBreadcrumbSink(breadcrumb)
})
// The two mocks live as long as the module, so their calls are cleared here; otherwise
// `mock.calls[0]` in a later test would be a call from an earlier one.
afterEach(() => {
  vi.clearAllMocks()
  vi.useRealTimers()
  setDebugLogWriter(undefined)
})

it('counts what the service took, and tells the phases apart', () => {
  const request = observeRequest({ kind: 'http', url: 'https://a.test/v1/me', method: 'GET' })
  request.phase('credentials')
  vi.advanceTimersByTime(120)
  request.phase('headers')
  vi.advanceTimersByTime(300)
  request.response(answer(200))
  vi.advanceTimersByTime(80)
  request.phase('consume')
  vi.advanceTimersByTime(50)
  request.complete()
  request.fail(new Error('late'))
  // 380 is headers 300 plus body 80. The 120 ms for credentials and the 50 ms of consume count
  // only towards operation_ms, 550. The late `fail` adds no second call.
  expect(duration.mock.calls).toEqual([
    [
      'client.request.duration',
      380,
      {
        endpoint: '/v1/me',
        transport: 'http',
        outcome: 'complete',
        method: 'GET',
        status: 200,
        operation_ms: 550,
        preflight_ms: 0,
        credentials_ms: 120,
        headers_ms: 300,
        body_ms: 80,
        consume_ms: 50,
      },
    ],
  ])
  expect(breadcrumb).not.toHaveBeenCalled()
})

const named = (name: string, fields: object = {}) =>
  Object.assign(new Error('x'), { name, ...fields })

it.each([
  { status: 404, error: null, outcome: 'refused', level: 'warning' },
  { status: 503, error: null, outcome: 'refused', level: 'error' },
  { error: named('AbortError'), outcome: 'cancelled' },
  { error: named('E', { fault: { category: 'session-ended' } }), outcome: 'cancelled' },
  { error: named('E'), cancelled: true, outcome: 'cancelled' },
  { error: named('TimeoutError'), outcome: 'timeout', level: 'warning' },
  { error: named('E'), timedOut: true, outcome: 'timeout', level: 'warning' },
  { error: 'text', outcome: 'failed', level: 'error' },
])('leaves a trace of $outcome: $level', ({ status, error, outcome, level, ...flags }) => {
  const request = observeRequest({ kind: 'http', route: '/v1/{id}' })
  if (status) request.response(answer(status))
  if (error === null) request.complete('refused')
  else request.fail(error, flags)
  // Rows with a status arrive under another metric name than rows without, because `response`
  // opens the body phase. So only the attributes are compared.
  expect(duration.mock.calls[0]![2]).toMatchObject({ endpoint: '/v1/{id}', outcome })
  // A row without a level expects no breadcrumb at all.
  const expected = level ? [[{ message: 'GET /v1/{id}', level, data: { outcome } }]] : []
  expect(breadcrumb.mock.calls).toMatchObject(expected)
})

it('logs causes two levels deep, and no address', () => {
  const records: DebugFields[] = []
  setDebugLogWriter(({ fields }) => records.push(fields))
  const request = observeRequest({ kind: 'http', url: 'https://a.test/v1/me?ticket=x' })
  const cause = named('1', { cause: named('2', { cause: named('3') }) })
  const circular = named('loop')
  circular.cause = circular
  request.fail(named('0', { cause }))
  observeRequest({ kind: 'http' }).fail(circular)
  const failures = records.flatMap(({ failure }) => failure ?? [])
  // '3' is absent because a summary stops after the second cause. Records without a failure, such
  // as those of the start, drop out in the `flatMap`.
  expect(failures).toEqual([
    {
      name: '0',
      message: 'x',
      cause: { name: '1', message: 'x', cause: { name: '2', message: 'x' } },
    },
    { name: 'loop', message: 'x', cause: { name: 'circular' } },
  ])
  expect(records[0]).toMatchObject({ origin: 'https://a.test', phase: 'preflight' })
  expect(JSON.stringify(records)).not.toContain('ticket')
})

// Only the path is looked up, so the query never shows. The last row has no URL to parse and ends
// as "other".
it.each([
  ['https://a.test/v1/sync/token?x=1', '/v1/sync/token'],
  ['https://a.test/v1/tts/words/secret', '/v1/tts/words/{key}'],
  ['https://a.test/v1/content/packages/abc', '/v1/content/packages/{digest}'],
  ['https://a.test/v1/assistant/conversations/7/turns', 'assistant.conversations'],
  ['https://a.test/v1/assistant/turn', 'assistant.turn'],
  ['https://a.test/v1/clips/7', 'other'],
  [undefined, 'other'],
])('names %s "%s"', (url, route) => {
  expect(observedRoute(url)).toBe(route)
})
