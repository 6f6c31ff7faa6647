/*
 * Runs the API calls against local services over real HTTP and checks what arrives there. The
 * environment is set first and the application's modules are loaded after it, once for the file;
 * each test then binds the token of one shared account again. `receive` makes the server record
 * requests and answer with an empty record, so the tables can compare whole requests. One later
 * test uses the services' own answers and follows an account from its first space to the end of
 * its session.
 */
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { setUpLocalServices } from '../../../local-services/testServices'
import type { TestAccount } from '../../../local-services/control'
import type * as Tokens from './accessTokens'
import type * as Api from '@/lib/app-api/appApi'

const server = setUpLocalServices()
let learner: TestAccount
let token: string
/**
 * These hold types until `beforeAll` fills them; type imports are erased and load no module early.
 */
let bind: typeof Tokens.bindAccessTokenProvider
let api: typeof Api
let signOut = () => {}
/**
 * Does nothing at first, so `afterAll` can call it even when the set-up failed before this was
 * replaced.
 */
let stopFetching = () => {}

beforeAll(async () => {
  const { control } = server.services
  // The address is read when the application loads.
  process.env.EXPO_PUBLIC_API_BASE_URL = server.services.url
  stopFetching = server.client.useForEveryFetch()
  ;({ bindAccessTokenProvider: bind } = await import('./accessTokens'))
  // Loaded here because a static import would run before this hook, when the address is not yet
  // set.
  api = await import('@/lib/app-api/appApi')
  // The account starts without a space, as the walk through the local services below creates one
  // itself.
  learner = await control.createAccount({ withoutSpace: true })
  token = control.accessToken(learner)
})
// Binds again each time because several tests sign out.
beforeEach(() => {
  signOut = bind(() => token, learner.accountId, learner.sessionId, null)
})
afterAll(() => stopFetching())

type Received = { line: string; headers: Record<string, unknown>; body: Promise<string> }

/** What every client in Node.js sends by itself. */
const TRANSPORT_HEADERS =
  /^(host|connection|accept|accept-encoding|user-agent|sec-fetch-mode|pragma|cache-control|content-length|transfer-encoding)$/

/** Takes each request as it arrives, and answers with an empty record. */
function receive(): Received[] {
  // The caller gets this array while it is still empty, and it fills as requests arrive.
  const received: Received[] = []
  server.services.control.plan(({ method, incoming }) => {
    // The pattern is anchored at both ends: 'accept' is dropped, while 'accept-language' stays and
    // can be checked.
    const own = Object.entries(incoming.headers).filter(([name]) => !TRANSPORT_HEADERS.test(name))
    const line = `${method} ${incoming.url}`
    // Reading starts as soon as the request arrives, and the promise is kept for the test to
    // await.
    received.push({ line, headers: Object.fromEntries(own), body: text(incoming) })
    // An empty record is enough for `unwrap`, which would refuse an answer without a body.
    return { status: 200, json: {} }
  })
  return received
}

const report = { challenge: { card: { id: 'c/1' } } }
const delivery = { 'x-mivelo-clip-delivery': '1' }
/**
 * Node.js gives incoming header names in lower case.
 */
const key = (value: string) => ({ 'idempotency-key': value })
const etag = { 'if-none-match': '"e"' }
const SPACE = '/v1/learning-spaces/s'

/**
 * Takes the client as an argument because the tables are built while the file loads, before `api`
 * has a value.
 */
type Call = (client: typeof Api) => Promise<unknown>

it.each<[line: string, call: Call, headers?: object, body?: object]>([
  [
    'POST /v1/me/learning-feed/pages',
    ({ appApi }) => appApi.learningFeedPage({ limit: 8 }),
    delivery,
    { limit: 8 },
  ],
  [
    'POST /v1/challenges/c%2F1/reports',
    ({ appApi }) => appApi.reportChallenge(report, 'k'),
    key('k'),
    report,
  ],
  ['GET /v1/me/ai-consent', ({ appApi }) => appApi.getAiConsent()],
  [
    'PUT /v1/me/ai-consent',
    ({ appApi }) => appApi.setAiConsent('v', true),
    {},
    { version: 'v', accepted: true },
  ],
  [`GET ${SPACE}/clip-saves`, ({ appApi }) => appApi.listClipSaves('s', undefined, '"e"'), etag],
  [
    `GET ${SPACE}/personal-wordbooks/b/pronunciations`,
    ({ appApi }) => appApi.personalWordbookPronunciations('s', 'b', undefined, '"e"'),
    etag,
  ],
  [
    'POST /v1/pronunciations/resolve',
    ({ appApi }) => appApi.resolvePronunciation({ text: '猫' }),
    {},
    { text: '猫' },
  ],
  [
    'POST /v1/pronunciations/prepare',
    ({ appApi }) => appApi.preparePronunciations([{}]),
    {},
    { items: [{}] },
  ],
  [`GET ${SPACE}/clips/c/save`, ({ appApi }) => appApi.getClipSave('s', 'c')],
  [
    `POST ${SPACE}/clips/c/save`,
    ({ appApi }) => appApi.setClipSave('s', 'c', false),
    {},
    { saved: false },
  ],
  ['GET /v1/me/bootstrap', ({ appApi }) => appApi.getAccountBootstrap()],
  ['GET /v1/me/settings', ({ appApi }) => appApi.accountSettingsSnapshot('"e"'), etag],
  [`GET ${SPACE}/course-progress`, ({ appApi }) => appApi.listCourseProgress('s')],
  [`GET ${SPACE}/feed-state`, ({ appApi }) => appApi.feedState('s')],
  [`GET ${SPACE}/growth`, ({ appApi }) => appApi.learningGrowth('s', undefined, '"e"'), etag],
  [
    'POST /v1/state/transactions',
    ({ appApi }) => appApi.commitStateTransaction('k', { batch: [] }),
    key('k'),
    { batch: [] },
  ],
  [`GET ${SPACE}/study`, ({ appApi }) => appApi.studySnapshot('s')],
  [
    `GET ${SPACE}/study?supportLanguage=en&bookId=b`,
    ({ appApi }) => appApi.studySnapshot('s', 'en', 'b', undefined, '"e"'),
    etag,
  ],
  [
    `POST ${SPACE}/learning-events`,
    ({ appApi }) => appApi.recordLearningEvent('s', { eventId: 'e' }),
    key('e'),
    { eventId: 'e' },
  ],
  [
    `PUT ${SPACE}/courses/l/completion`,
    ({ appApi }) => appApi.completeCourse('s', 'l', 'k', { attempt: 1 }),
    key('k'),
    { attempt: 1 },
  ],
  ['POST /v1/me/access/courses/l', ({ appApi }) => appApi.authorizeCourse('l')],
  [
    'POST /v1/clips/c/playback-window',
    ({ appApi }) => appApi.revisePlaybackWindow('c', { startMs: 1 }),
    {},
    { startMs: 1 },
  ],
  ['GET /v1/clips/c/review', ({ appApi }) => appApi.getClipReview('c')],
  [
    'POST /v1/clips/c/qualification',
    ({ appApi }) => appApi.reviseClipQualification('c', { qualified: true }),
    {},
    { qualified: true },
  ],
  [
    'POST /v1/account/learning/initialize',
    ({ appApi }) => appApi.initializeAccountLearning({ timeZone: 'UTC' }),
    {},
    { timeZone: 'UTC' },
  ],
  [
    'POST /v1/dictionary/search',
    ({ contentApi }) => contentApi.searchDictionary({ text: '猫' }),
    {},
    { text: '猫' },
  ],
  ['GET /v1/content/catalog', ({ contentApi }) => contentApi.catalog('"e"'), etag],
  ['GET /v1/content/wordbooks/w', ({ contentApi }) => contentApi.wordbook('w', '"e"'), etag],
  [
    'POST /v1/content/entries',
    ({ contentApi }) => contentApi.entries(['i'], 'en'),
    {},
    { identityIds: ['i'], supportLanguage: 'en' },
  ],
  [
    `POST ${SPACE}/feed/horizontal`,
    ({ contentApi }) => contentApi.targetClips('s', 2, [], 'en'),
    delivery,
    { limit: 2, targets: [], supportLanguage: 'en' },
  ],
  [
    `POST ${SPACE}/materials`,
    ({ contentApi }) => contentApi.materials('s', { clipIds: [] }),
    {},
    { clipIds: [] },
  ],
])('asks as the learner: %s', async (line, call, headers, body) => {
  const received = receive()
  await call(api)
  // An exact comparison: a second request or an unexpected header fails it. The content type is
  // expected just where there is a body, since spreading undefined adds nothing.
  expect(received).toEqual([
    {
      line,
      headers: {
        authorization: `Bearer ${token}`,
        'accept-language': 'zh-CN',
        ...(body && { 'content-type': 'application/json' }),
        ...headers,
      },
      body: expect.any(Promise),
    },
  ])
  // Compares the text itself, so the order of the properties counts too; without a body the text
  // is empty.
  expect(await received[0]!.body).toBe(body ? JSON.stringify(body) : '')
  // Signed out, the same call has to fail without reaching the server, so the count stays at one.
  signOut()
  await expect(call(api)).rejects.toMatchObject({ fault: { code: 'account-required' } })
  expect(received).toHaveLength(1)
})

it.each<[line: string, call: Call, headers?: object]>([
  ['GET /v1/languages?supportLanguage=en', ({ contentApi }) => contentApi.languages('en')],
  ['GET /v1/courses/release?contract=1', ({ contentApi }) => contentApi.courseRelease()],
  [
    'GET /v1/courses/release?contract=1&supportLanguage=en',
    ({ contentApi }) => contentApi.courseRelease('"e"', undefined, 'en'),
    etag,
  ],
])('asks as anybody: %s', async (line, call, headers) => {
  const received = receive()
  await call(api)
  // The call is made once signed in and once signed out, and has to ask for the same thing both
  // times.
  signOut()
  await call(api)
  const request = { line, headers: { 'accept-language': 'zh-CN', ...headers } }
  expect(received).toMatchObject([request, request])
  // The match above tolerates extra headers. This exact comparison of the first request, made
  // while signed in, shows that no token was sent along.
  expect(received[0]!.headers).toEqual(request.headers)
})

it('asks for files of the media worker without saying who asks', async () => {
  const received = receive()
  // The file lies on the same server as the API, and still the request must carry no token.
  const url = `${server.services.url}/v1/speech/index.json`
  const response = await api.contentApi.audioIndex(url, 3000, undefined, '"e"')
  expect(response.status).toBe(200)
  expect(received).toMatchObject([{ line: 'GET /v1/speech/index.json' }])
  // '*' is what fetch in Node.js sends when no language is set, so the learner's language has not
  // been passed on.
  expect(received[0]!.headers).toEqual({ 'accept-language': '*', ...etag })
})

it('works against the local services, from creating a space to ending the session', async () => {
  const { appApi, contentApi, endCurrentSession } = api
  // This has to come first: the course completion further down needs the id of the space made
  // here.
  const { scopeId: space } = (await appApi.initializeAccountLearning({
    supportLanguage: 'en',
    timeZone: 'Asia/Tokyo',
  })) as { scopeId: string }
  expect(await appApi.getAccountBootstrap()).toMatchObject({ manager: false })

  const settings = await appApi.accountSettingsSnapshot()
  expect(settings).toMatchObject({ value: { values: [] }, etag: expect.any(String) })
  // Sending back the etag just received gives a 304, which this call reports as null.
  expect(await appApi.accountSettingsSnapshot(settings!.etag)).toBeNull()
  const languages = await contentApi.languages('en')
  expect(languages?.value).toEqual(expect.any(Array))
  expect(await contentApi.languages('en', languages!.etag)).toBeNull()

  // Taken once, so that repeated calls send identical bodies. A new time in each call would turn
  // the repeat into a different request.
  const completedAt = new Date().toISOString()
  const finish = (attempt: object) =>
    appApi.completeCourse(space, 'lesson', 'key', { attempt, completedAt })
  // The same key with the same body gets the same answer again; with `answers: 2`, the next call
  // reuses the key for another body and is refused with 409.
  expect(await finish({ answers: 1 })).toEqual(await finish({ answers: 1 }))
  await expect(finish({ answers: 2 })).rejects.toMatchObject({
    status: 409,
    code: 'DIFFERENT_REQUEST',
    requestId: expect.any(String),
    fault: { category: 'conflict', recovery: 'change-input' },
  })

  // The token was made once for the file, so its session stays ended. The tests after this one
  // rely on a planned answer or send nothing.
  await endCurrentSession()
  // The token is still bound, so this request does go out, and the 401 comes from the server.
  await expect(appApi.getAccountBootstrap()).rejects.toMatchObject({ status: 401 })
  // Ending the session again meets a 401 as well, which counts as done, so this must not throw.
  await endCurrentSession()
})

it('gives a fault to a success whose body is no JSON', async () => {
  server.services.control.plan({
    path: '/v1/me/bootstrap',
    status: 200,
    json: {},
    body: 'repeated',
  })
  // The status is 200, so the fault comes from reading the body, and it is one that a retry may
  // cure.
  await expect(api.appApi.getAccountBootstrap()).rejects.toMatchObject({
    fault: { code: 'invalid-response-body', recovery: 'retry' },
  })
})

it('sends nothing to a path that an id would lead out of', async () => {
  const received = receive()
  // Encoding leaves dots as they are, so '..' would turn /v1/challenges/../reports into
  // /v1/reports, a different path. The call has to be refused before anything is sent.
  const report = api.appApi.reportChallenge({ challenge: { card: { id: '..' } } }, 'key')
  await expect(report).rejects.toMatchObject({ fault: { code: 'invalid-request-path' } })
  expect(received).toEqual([])
})
