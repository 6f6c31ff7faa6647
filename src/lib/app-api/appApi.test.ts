/*
 * Checks how API calls read the server's answers, which ones they refuse, how long they wait and
 * how they are bound to the signed-in account. The global fetch is replaced by a stub that counts
 * requests and returns whatever `answer` gives, so a test sets `answer` before it calls. The
 * account is bound before each test and unbound after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { appApi, contentApi, endCurrentSession } from './appApi'
import { AppApiError } from '@/lib/errors/requestErrors'

let requests: number
/**
 * Gets the signal of the request, so that a test can play a server that stays silent until the
 * time is up.
 */
let answer: (signal: AbortSignal) => Response | Promise<Response>
let signOut = () => {}

beforeEach(() => {
  requests = 0
  signOut = bindAccessTokenProvider(() => 'secret', 'account', 'session', null)
  // The signal is taken from the options beside the request, as that is the one the timeout
  // aborts.
  vi.stubGlobal('fetch', async (_request: Request, { signal }: { signal: AbortSignal }) => {
    requests += 1
    return answer(signal)
  })
})
afterEach(() => {
  signOut()
  vi.unstubAllGlobals()
})

/**
 * A Response with status 204 or 304 must have a null body; the constructor throws otherwise.
 */
const empty = (status: number, headers?: HeadersInit) => new Response(null, { status, headers })
const refusal = (status: number, body: string) => new Response(body, { status })

// A 304 reads differently by method: an undefined value with the etag, null, or the kind
// `unchanged`. The study case shows that a JSON null is a real value and not a missing one.
it.each([
  [
    'growth',
    () => appApi.learningGrowth('s'),
    empty(304, { etag: '"n"' }),
    { value: undefined, etag: '"n"' },
  ],
  [
    'study',
    () => appApi.studySnapshot('s'),
    Response.json(null, { headers: { 'x-snapshot-as-of': 't' } }),
    { value: null, etag: undefined, asOf: 't' },
  ],
  ['catalog', () => contentApi.catalog('"e"'), empty(304), null],
  ['wordbook', () => contentApi.wordbook('w'), empty(304), { kind: 'unchanged' }],
  [
    'wordbook',
    () => contentApi.wordbook('w'),
    refusal(404, '{"code":"RESOURCE_NOT_FOUND"}'),
    { kind: 'retired' },
  ],
  ['qualification', () => appApi.reviseClipQualification('c', {}), empty(204), undefined],
  ['session', endCurrentSession, empty(204), true],
  ['session', endCurrentSession, empty(401), false],
] as [string, () => Promise<unknown>, Response, unknown][])(
  'understands the answer: %s %#',
  async (_name, call, response, result) => {
    answer = () => response
    expect(await call()).toEqual(result)
  },
)

// The plain text RESOURCE_NOT_FOUND retires no wordbook, since the code has to stand in a JSON
// body. Without a code in the body the status supplies one, such as `http-404`. Even 200 and 204
// are refused where the call expects something else.
it.each([
  ['wordbook', () => contentApi.wordbook('w'), refusal(404, '{"code":"ELSE"}'), 'ELSE'],
  ['wordbook', () => contentApi.wordbook('w'), refusal(404, 'RESOURCE_NOT_FOUND'), 'http-404'],
  ['qualification', () => appApi.reviseClipQualification('c', {}), refusal(409, '{}'), 'http-409'],
  ['bootstrap', () => appApi.getAccountBootstrap(), empty(204), 'http-204'],
  ['session', endCurrentSession, Response.json({}), 'http-200'],
] as [string, () => Promise<unknown>, Response, string][])(
  'refuses the answer: %s %#',
  async (_name, call, response, code) => {
    answer = () => response
    const failure = await call().catch((error: unknown) => error)
    expect(failure).toBeInstanceOf(AppApiError)
    expect(failure).toMatchObject({ status: response.status, fault: { code } })
  },
)

it.each([
  ['feed pages', () => appApi.learningFeedPage({}), 60_000],
  ['clips of words', () => contentApi.targetClips('s', 1, [], 'en'), 60_000],
  ['clip materials', () => contentApi.materials('s', {}), 60_000],
  ['all else', () => appApi.getAccountBootstrap(), 15_000],
] as [string, () => Promise<unknown>, number][])(
  'gives the server time for %s',
  async (_what, call, timeoutMs) => {
    vi.useFakeTimers()
    answer = (signal) =>
      new Promise((_, reject) => {
        signal.addEventListener('abort', () => reject(signal.reason))
      })
    // The expectation is attached before the clock moves, or the rejection would for a moment have
    // no handler and count as unhandled.
    const failure = expect(call()).rejects.toMatchObject({ name: 'TimeoutError', timeoutMs })
    await vi.advanceTimersByTimeAsync(timeoutMs)
    vi.useRealTimers()
    await failure
  },
)

it('sends nothing without a token, or for an owner who has left', async () => {
  const required = { name: 'AuthenticationRequiredError' }
  // This owner differs from the account bound above, so the call fails before anything is sent.
  await expect(appApi.getAiConsent('["other","session"]')).rejects.toMatchObject(required)
  signOut = bindAccessTokenProvider(() => null, 'account', 'session', null)
  await expect(appApi.getAccountBootstrap()).rejects.toMatchObject(required)
  // Ending a session that nobody has must resolve quietly, and also without a request.
  await endCurrentSession()
  expect(requests).toBe(0)
})

it('gives no answer of the last learner to the next one', async () => {
  // The account changes while the request is under way. The answer arrives intact with status 200,
  // and must still not reach the caller.
  answer = async () => {
    signOut()
    signOut = bindAccessTokenProvider(() => 'other', 'b', 'session', null)
    return Response.json({ private: true })
  }
  await expect(appApi.getAccountBootstrap()).rejects.toMatchObject({
    fault: { category: 'session-ended' },
  })
})
