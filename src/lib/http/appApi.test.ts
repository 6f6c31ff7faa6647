/*
 * Checks the requests that the API calls send and how their answers are read, with the global
 * fetch replaced by a recorder. Before each test a token provider is bound for one account; the
 * stub then notes each outgoing request in `sent` and replies with what `answer` returns. Tests
 * therefore set `answer` before they call, and look at the result, at `sent`, or at both.
 * `signOut` undoes the binding, so a test that binds another provider stores the new undo there
 * for the clean-up.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from './accessTokens'
import { AppApiError, appApi, contentApi, endCurrentSession } from './appApi'

type Sent = { line: string; headers: Headers; body: unknown }
const sent: Sent[] = []
let answer: (request: Request) => Response | Promise<Response>
let signOut = () => {}

beforeEach(() => {
  sent.length = 0
  answer = () => Response.json({ ok: true })
  signOut = bindAccessTokenProvider(() => 'secret', 'account', 'session', null)
  // A URL with options and a finished Request both become one Request here, so the checks have a
  // single shape to read.
  vi.stubGlobal('fetch', async (input: string | Request, init?: RequestInit) => {
    const request = new Request(input, init)
    // Reading a body uses it up. A clone is read, so `answer` still gets a request whose body is
    // unread.
    const body = await request.clone().text()
    const { method, headers } = request
    // Cutting off the API base leaves lines like 'GET /languages?supportLanguage=en'; the URL of
    // another host stays whole.
    const line = `${method} ${request.url.replace('https://api.pelto.test/v1', '')}`
    // A request without a body gives '', which `&&` keeps away from JSON.parse, where it would
    // throw. The table below uses '' for "no body" as well.
    sent.push({ line, headers, body: body && JSON.parse(body) })
    return answer(request)
  })
})
afterEach(() => {
  signOut()
  vi.unstubAllGlobals()
})

/**
 * The slash in the id has to arrive as %2F; unencoded it would split the id into two path
 * segments.
 */
const report = { challenge: { card: { id: 'c/1' } } }
const DELIVERY = { 'x-mivelo-clip-delivery': '1' }
/**
 * The name is in lower case because Headers lists its names that way.
 */
const key = (value: string) => ({ 'idempotency-key': value })
const etag = { 'if-none-match': '"e"' }

it.each([
  [
    'POST /me/learning-feed/pages',
    () => appApi.learningFeedPage({ limit: 8 }),
    DELIVERY,
    { limit: 8 },
  ],
  ['POST /challenges/c%2F1/reports', () => appApi.reportChallenge(report, 'k'), key('k'), report],
  ['GET /me/ai-consent', () => appApi.getAiConsent()],
  [
    'PUT /me/ai-consent',
    () => appApi.setAiConsent('v', true),
    {},
    { version: 'v', accepted: true },
  ],
  ['GET /learning-spaces/s/clip-saves', () => appApi.listClipSaves('s', undefined, '"e"'), etag],
  [
    'GET /learning-spaces/s/personal-wordbooks/b/pronunciations',
    () => appApi.personalWordbookPronunciations('s', 'b', undefined, '"e"'),
    etag,
  ],
  [
    'POST /pronunciations/resolve',
    () => appApi.resolvePronunciation({ text: '猫' }),
    {},
    { text: '猫' },
  ],
  ['POST /pronunciations/prepare', () => appApi.preparePronunciations([{}]), {}, { items: [{}] }],
  ['GET /learning-spaces/s/clips/c/save', () => appApi.getClipSave('s', 'c')],
  [
    'POST /learning-spaces/s/clips/c/save',
    () => appApi.setClipSave('s', 'c', false),
    {},
    { saved: false },
  ],
  ['GET /me/bootstrap', () => appApi.getAccountBootstrap()],
  ['GET /me/settings', () => appApi.accountSettingsSnapshot('"e"'), etag],
  ['GET /learning-spaces/s/course-progress', () => appApi.listCourseProgress('s')],
  ['GET /learning-spaces/s/feed-state', () => appApi.feedState('s')],
  ['GET /learning-spaces/s/growth', () => appApi.learningGrowth('s', undefined, '"e"'), etag],
  [
    'POST /state/transactions',
    () => appApi.commitStateTransaction('k', { batch: [] }),
    key('k'),
    { batch: [] },
  ],
  ['GET /learning-spaces/s/study?bookId=b', () => appApi.studySnapshot('s', undefined, 'b')],
  [
    'POST /learning-spaces/s/learning-events',
    () => appApi.recordLearningEvent('s', { eventId: 'e' }),
    key('e'),
    { eventId: 'e' },
  ],
  [
    'PUT /learning-spaces/s/courses/l/completion',
    () => appApi.completeCourse('s', 'l', 'k', { attempt: 1 }),
    key('k'),
    { attempt: 1 },
  ],
  ['POST /me/access/courses/l', () => appApi.authorizeCourse('l')],
  ['POST /clips/c/playback-window', () => appApi.revisePlaybackWindow('c', { a: 1 }), {}, { a: 1 }],
  ['GET /clips/c/review', () => appApi.getClipReview('c')],
  [
    'POST /clips/c/qualification',
    () => appApi.reviseClipQualification('c', { a: 1 }),
    {},
    { a: 1 },
  ],
  [
    'POST /account/learning/initialize',
    () => appApi.initializeAccountLearning({ a: 1 }),
    {},
    { a: 1 },
  ],
  [
    'POST /dictionary/search',
    () => contentApi.searchDictionary({ text: '猫' }),
    {},
    { text: '猫' },
  ],
  ['GET /content/catalog', () => contentApi.catalog('"e"'), etag],
  ['GET /content/wordbooks/w', () => contentApi.wordbook('w', '"e"'), etag],
  [
    'POST /content/entries',
    () => contentApi.entries(['i'], 'en'),
    {},
    { identityIds: ['i'], supportLanguage: 'en' },
  ],
  [
    'POST /learning-spaces/s/feed/horizontal',
    () => contentApi.targetClips('s', 2, [], 'en'),
    DELIVERY,
    { limit: 2, targets: [], supportLanguage: 'en' },
  ],
  [
    'POST /learning-spaces/s/materials',
    () => contentApi.materials('s', { clipIds: [] }),
    {},
    { clipIds: [] },
  ],
] as [string, () => Promise<unknown>, Record<string, string>?, unknown?][])(
  'asks as the learner: %s',
  async (line, call, headers = {}, body = '') => {
    await call()
    const [request] = sent
    // With `?.`, a call that sent nothing fails on this comparison instead of on reading a missing
    // request.
    expect([request?.line, request?.body]).toEqual([line, body])
    // This compares a subset, so other headers, such as content-type, may be present too.
    expect(Object.fromEntries(request!.headers)).toMatchObject({
      authorization: 'Bearer secret',
      'accept-language': 'zh-CN',
      ...headers,
    })
    // The same call again, now signed out: it has to fail before it reaches fetch, so the count
    // stays at one.
    signOut()
    await expect(call()).rejects.toMatchObject({ fault: { code: 'account-required' } })
    expect(sent).toHaveLength(1)
  },
)

it('reads public lists without an account', async () => {
  signOut()
  // A function builds the answer anew for each of the three calls, since a Response body can be
  // read once.
  answer = () => Response.json({ languages: ['en'] }, { headers: { etag: '"n"' } })
  expect(await contentApi.languages('en')).toEqual({ value: ['en'], etag: '"n"' })
  // Without a language the call takes that of the interface, zh-CN here, which is left out of the
  // query; 'en' in the next call is sent.
  await contentApi.courseRelease()
  await contentApi.courseRelease('"e"', undefined, 'en')
  expect(sent.map(({ line, headers }) => [line, headers.get('authorization')])).toEqual([
    ['GET /languages?supportLanguage=en', null],
    ['GET /courses/release?contract=1', null],
    ['GET /courses/release?contract=1&supportLanguage=en', null],
  ])
})

it('gives files of the media worker back as they come, without naming the learner', async () => {
  answer = () => new Response(null, { status: 404 })
  const response = await contentApi.audioIndex('https://media.pelto.test/i', 3000, undefined, '"e"')
  expect(response.status).toBe(404)
  // The comparison is exact, so a token or a language among the headers would fail it.
  expect(Object.fromEntries(sent[0]!.headers)).toEqual(etag)
})

/**
 * The Fetch standard allows no body with 204 or 304, not even an empty string, hence null.
 */
const empty = (status: number, headers?: HeadersInit) => new Response(null, { status, headers })
const refusal = (status: number, body: string) => new Response(body, { status })

// Each Response is built once, with the table, and serves one case. A 304 reads differently by
// call: an absent value for growth, null for the catalog, 'unchanged' for a wordbook. A JSON null,
// as in the study row, is a value and no failure. Names repeat, so %# adds the number of the case.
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
  ['session', endCurrentSession, empty(204), undefined],
  ['session', endCurrentSession, empty(401), undefined],
] as [string, () => Promise<unknown>, Response, unknown][])(
  'understands the answer: %s %#',
  async (_name, call, response, result) => {
    answer = () => response
    expect(await call()).toEqual(result)
  },
)

// A code in a JSON body becomes the code of the fault; with plain text or {} it is made from the
// status, as in http-404. A success of the wrong kind is refused too: 204 where a body is needed,
// 200 where ending the session expects 204.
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
    // The rejection becomes a plain value that can be checked twice. Had the call succeeded, its
    // result would land here and fail the next line.
    const failure = await call().catch((error: unknown) => error)
    expect(failure).toBeInstanceOf(AppApiError)
    expect(failure).toMatchObject({ status: response.status, fault: { code } })
  },
)

it('sends nothing without a token, or for an owner who has left', async () => {
  const required = { name: 'AuthenticationRequiredError' }
  // This owner is not the one signed in, so the call is refused although a token could be had.
  await expect(appApi.getAiConsent('["other","session"]')).rejects.toMatchObject(required)
  signOut = bindAccessTokenProvider(() => null, 'account', 'session', null)
  await expect(appApi.getAccountBootstrap()).rejects.toMatchObject(required)
  // The missing token is no error for this call: with nobody signed in there is no session to end.
  await endCurrentSession()
  expect(sent).toEqual([])
})

it('gives no answer of the last learner to the next one', async () => {
  // The account changes while the request is under way. The answer is a good 200, yet it belongs
  // to the account that has left and must not reach the caller.
  answer = async () => {
    signOut()
    signOut = bindAccessTokenProvider(() => 'other', 'b', 'session', null)
    return Response.json({ private: true })
  }
  await expect(appApi.getAccountBootstrap()).rejects.toMatchObject({
    fault: { category: 'session-ended' },
  })
})
