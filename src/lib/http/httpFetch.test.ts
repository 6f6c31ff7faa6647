/*
 * Drives httpFetch against a real server on the loopback address, so timeouts, broken bodies and
 * aborts happen on actual sockets. Tests set the shared `answer` to shape the reply, then look at
 * the settled promise, the telemetry outcomes and the transport failure observer. Where a chosen
 * error text or response address is needed, the global fetch is stubbed instead. Sinks, hooks and
 * the online state live outside the tests, so they are set or reset around each one.
 */
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onlineManager } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setBreadcrumbSink, setDurationSink } from '@/lib/telemetry/monitoring'
import {
  AppApiError,
  NetworkRequestError,
  NetworkUnavailableError,
  RequestTimeoutError,
} from '@/lib/errors/requestErrors'
import {
  httpFetch,
  registerClientUpdateTransportHooks,
  registerTransportFailureObserver,
} from './httpFetch'

let server: Server
/**
 * The server looks this up on each request, so a test can set it after the server has started.
 */
let answer: RequestListener
let url: string
const outcomes: unknown[] = []
const unreachable = vi.fn()

beforeEach(async () => {
  server = createServer((request, response) => answer(request, response))
  // Port 0 lets the system pick a free port, which `address()` knows only once the server listens.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1/me`
  outcomes.length = 0
  unreachable.mockClear()
  setDurationSink((_name, _ms, attributes) => outcomes.push(attributes.outcome))
  registerTransportFailureObserver(unreachable)
})
afterEach(() => {
  // `close()` alone waits for busy connections, and a trickling response would keep its own open.
  server.closeAllConnections()
  server.close()
  onlineManager.setOnline(true)
  registerClientUpdateTransportHooks(undefined)
})

/** The body never rests, and never ends. */
const headersThenTrickle =
  (status: number): RequestListener =>
  (_request, response) => {
    response.writeHead(status)
    // A write every 20 ms keeps the connection from falling silent, so a limit on idle time
    // wouldn't end it. The budget for the whole request has to.
    const trickle = setInterval(() => response.write(' '), 20)
    response.on('close', () => clearInterval(trickle))
  }
const headersThenBreak =
  (status: number): RequestListener =>
  (_request, response) => {
    // Promises 100 bytes and sends one. Destroying in the write callback lets the headers go out
    // first, so the break falls in the body.
    response.writeHead(status, { 'content-length': '100' })
    response.write('{', () => response.destroy())
  }

// A status of 400 or more outranks what broke later: the 500 rows end in AppApiError and don't
// reach the observer. A late one still counts as `timeout`, because the expired deadline is
// reported apart from the error. Rows that break off get 10 seconds, so the deadline isn't what
// ends them; the others use up the default of 500 ms.
it.each([
  {
    why: 'the body is late',
    act: headersThenTrickle(200),
    error: RequestTimeoutError,
    outcome: 'timeout',
    calls: 1,
  },
  {
    why: 'the body breaks off',
    act: headersThenBreak(200),
    budgetMs: 10_000,
    error: NetworkRequestError,
    outcome: 'failed',
    calls: 1,
  },
  {
    why: 'a refusal breaks off',
    act: headersThenBreak(500),
    budgetMs: 10_000,
    error: AppApiError,
    outcome: 'failed',
    calls: 0,
  },
  {
    why: 'a refusal is late',
    act: headersThenTrickle(500),
    error: AppApiError,
    outcome: 'timeout',
    calls: 0,
  },
])('names the failure when $why', async ({ act, budgetMs = 500, error, outcome, calls }) => {
  answer = act
  await expect(httpFetch(url, { timeout: budgetMs })).rejects.toBeInstanceOf(error)
  expect([outcomes, unreachable.mock.calls.length]).toEqual([[outcome], calls])
})

it('sends nothing while there is no network', async () => {
  answer = vi.fn()
  onlineManager.setOnline(false)
  // The network check throws before the block that calls the observer, so neither spy is reached.
  await expect(httpFetch(url)).rejects.toBeInstanceOf(NetworkUnavailableError)
  expect([answer, unreachable].map((spy) => vi.mocked(spy).mock.calls.length)).toEqual([0, 0])
})

it('reports a server that is not there', async () => {
  // New connections are refused from here on. `afterEach` can close again, since Node reports a
  // server that isn't running only to a callback.
  server.close()
  await expect(httpFetch(url)).rejects.toBeInstanceOf(NetworkRequestError)
  expect(unreachable).toHaveBeenCalledOnce()
})

it('knows a lost connection in the words of Safari, too', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Load failed')))
  await expect(httpFetch(url)).rejects.toBeInstanceOf(NetworkRequestError)
  vi.unstubAllGlobals()
})

it('gives a refusal back as a response that can still be read', async () => {
  answer = (_request, response) => response.writeHead(404).end('{"code":"GONE"}')
  const breadcrumb = vi.fn()
  setBreadcrumbSink(breadcrumb)
  // A Request takes the other path to its observation, through the WeakMap.
  const response = await httpFetch(new Request(url))
  setBreadcrumbSink(undefined)
  expect([response.status, await response.json()]).toEqual([404, { code: 'GONE' }])
  expect(breadcrumb.mock.calls).toMatchObject([[{ message: 'GET /v1/me', level: 'warning' }]])
})

it.each(['option', 'request'])(
  'ends with the reason of the caller: signal as %s',
  async (place) => {
    const caller = new AbortController()
    const { signal } = caller
    answer = (request, response) => {
      headersThenTrickle(200)(request, response)
      // The body is still open at this point, so the abort hits an unfinished request. Its reason
      // passes through the deadline's own signal and must come out unwrapped.
      setTimeout(() => caller.abort(new Error('left')), 20)
    }
    const request =
      place === 'option' ? httpFetch(url, { signal }) : httpFetch(new Request(url, { signal }))
    await expect(request).rejects.toThrow('left')
    expect([outcomes, unreachable.mock.calls.length]).toEqual([['cancelled'], 0])
  },
)

it('adds what identifies the build, and changes no header of the caller', async () => {
  registerClientUpdateTransportHooks({
    // One header to add, one empty and so left out, and one that the caller has set in another
    // case. Header names ignore case, so the caller's `yes` wins over `no`.
    getRequestHeaders: () => ({ 'x-client-version': '1.4.0', 'x-client-build': '', 'X-Own': 'no' }),
  })
  const seen: unknown[] = []
  answer = ({ headers }, response) => {
    seen.push([
      headers['x-client-version'],
      headers['x-client-build'],
      headers['x-own'],
      headers.accept,
    ])
    response.end()
  }
  await httpFetch(url, { headers: { 'x-own': 'yes', accept: 'a/b' } })
  // Headers in fetch options normally replace those of the Request. Here they are merged: `x-own`
  // survives from the Request, while `Accept` from the options beats its `c/d`.
  await httpFetch(new Request(url, { headers: { 'x-own': 'yes', accept: 'c/d' } }), {
    headers: { Accept: 'a/b' },
  })
  expect(seen).toEqual(Array(2).fill(['1.4.0', undefined, 'yes', 'a/b']))
})

/**
 * Has to lie below `apiBaseUrl` of the test environment, or the answers would be ignored.
 */
const API = 'https://api.pelto.test/v1/me'

it.each([
  { url: API, status: 200, revision: ' r2 ', body: '{}', heard: ['r2'] },
  { url: API, status: 200, revision: ' ', body: '{}', heard: [] },
  { url: API, status: 426, revision: '', body: '{"title":"old"}', heard: [{ title: 'old' }] },
  { url: API, status: 426, revision: '', body: '<html>', heard: [{}] },
  {
    url: 'https://api.pelto.test.other.test/v1/me',
    status: 426,
    revision: 'r2',
    body: '{}',
    heard: [],
  },
])('passes on what the app API says about this build: $status "$revision" $body', async (row) => {
  const heard: unknown[] = []
  const hear = (what: unknown) => void heard.push(what)
  registerClientUpdateTransportHooks({ onPolicyRevision: hear, onUpgradeRequired: hear })
  const headers = { 'x-mivelo-policy-rev': row.revision }
  const answered = new Response(row.body, { status: row.status, headers })
  // A constructed Response has an empty `url`, which counts as the app API. The own property hides
  // that getter, so the last row is really judged by its host.
  Object.defineProperty(answered, 'url', { value: row.url })
  vi.stubGlobal('fetch', async () => answered)
  const response = await httpFetch(row.url)
  vi.unstubAllGlobals()
  expect(await response.text()).toBe(row.body)
  // The body of a 426 is parsed from a clone that httpFetch doesn't wait for, so the hook may be
  // called after the response is returned.
  await expect.poll(() => heard).toEqual(row.heard)
})
