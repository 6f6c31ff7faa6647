/*
 * Exercises the app API over HTTP against local services: settings, consent, sessions, learning
 * spaces, reports and clips. A learner and a manager are created once and shared, and `control`
 * reaches behind the API to prepare rows and settings. Tests inside a group rely on what earlier
 * ones left, so they need their order.
 */
import { randomUUID } from 'node:crypto'
import { beforeAll, describe, expect, it } from 'vitest'
import type { TestAccount } from '../control.ts'
import { setUpLocalServices } from '../testServices.ts'
import { publicId } from './ids.ts'

const server = setUpLocalServices()
let learner: TestAccount
let manager: TestAccount
beforeAll(async () => {
  learner = await server.services.control.createAccount()
  manager = await server.services.control.createAccount({ manager: true })
})
/**
 * The default is read at each call, so it finds the learner that `beforeAll` has created by then.
 */
const token = (account = learner) => server.services.control.accessToken(account)

describe('the settings', () => {
  it('are sent again only when one of them has changed', async () => {
    const { rows } = server.services.control
    const read = (etag?: string) =>
      server.call('/v1/me/settings', {
        token: token(),
        headers: etag ? { 'if-none-match': etag } : {},
      })
    const etag = (await read()).headers.get('etag')!
    // A saved clip is another table of the same account. It must not change the settings' tag, so
    // the old tag still gets 304.
    rows.put(learner.accountId, 'clip_saves', { id: 'a' })
    expect((await read(etag)).status).toBe(304)
    // Values are stored as JSON text, hence the inner quotes; the answer carries the parsed word.
    rows.put(learner.accountId, 'account_settings', { id: 'a', key: 'theme', value: '"dark"' })
    const changed = await read(etag)
    expect(changed.status).toBe(200)
    expect(await changed.json()).toMatchObject({
      accountId: learner.accountId,
      values: [{ key: 'theme', value: 'dark' }],
    })
  })
})

it('keeps a consent for the text that was agreed to', async () => {
  const { settings } = server.services.control
  const consent = (version: string, accepted: boolean) =>
    server.ask('/v1/me/ai-consent', { method: 'PUT', token: token(), json: { version, accepted } })
  expect((await consent('1', true)).json).toMatchObject({
    requiredVersion: '1',
    accepted: true,
    disclosure: { en: { consent: expect.any(String) } },
  })
  // The server reads this same object, so the new version holds at once and for the tests that
  // follow.
  settings.aiConsentVersion = '2'
  const now = await server.ask('/v1/me/ai-consent', { token: token() })
  expect(now.json).toMatchObject({ requiredVersion: '2', accepted: false })
  // Agreeing to the old text is refused, even though it was accepted a moment ago.
  expect((await consent('1', true)).status).toBe(409)
})

it('lets the login leave the app API, while the sign-in service still knows it', async () => {
  const account = await server.services.control.createAccount()
  const leave = () =>
    server.call('/v1/me/session', { method: 'DELETE', token: token(account) }).then((r) => r.status)
  expect(await leave()).toBe(204)
  // The same request fails the second time because the first has ended the login for this API.
  expect(await leave()).toBe(401)
  expect((await server.call('/auth/v1/session', { token: account.secret })).status).toBe(200)
})

it('opens a learning space once', async () => {
  const account = await server.services.control.createAccount({ withoutSpace: true })
  const open = (supportLanguage: string) =>
    server.ask('/v1/account/learning/initialize', {
      token: token(account),
      json: { supportLanguage, timeZone: 'Asia/Tokyo' },
    })
  const first = await open('en')
  expect(first.json).toMatchObject({
    scopeId: expect.stringMatching(/^spc_[\da-f]{32}$/),
    targetLanguage: 'ja',
    supportLanguage: 'en',
    activeWordbooks: [{ title: expect.stringContaining('N5') }],
  })
  // Equal as a whole: the same space id and still English, although another language was asked
  // for.
  expect(await open('zh-CN')).toEqual(first)
})

describe('what a device reports', () => {
  const report = {
    challenge: { card: { id: 'card-1' }, answer: { submitted: true } },
    problems: ['typo'],
    explanation: '',
  }
  // The card in the path has to match the one inside the report; passing another `card` makes the
  // two disagree.
  const send = (json: object, key: string, card = 'card-1') =>
    server.ask(`/v1/challenges/${card}/reports`, {
      token: token(),
      json,
      headers: { 'idempotency-key': key },
    })

  it('is recorded once for its key', async () => {
    const first = await send(report, 'entry-1')
    expect(first).toMatchObject({ status: 200, json: { status: 'recorded', id: 'entry-1' } })
    // The same key with the same body repeats the first answer, while the same key with another
    // body is a conflict.
    expect(await send(report, 'entry-1')).toEqual(first)
    expect((await send({ ...report, explanation: 'other' }, 'entry-1')).status).toBe(409)
  })

  // Each case spoils one thing in a valid report. Where `card` is left out, the default of `send`
  // applies.
  it.each([
    { why: 'another exercise', json: report, card: 'card-2' },
    { why: 'no problem', json: { ...report, problems: [] } },
    { why: 'no answer', json: { ...report, challenge: { card: { id: 'card-1' } } } },
  ])('is refused with $why', async ({ json, card }) => {
    // A fresh key makes sure that the refusal comes from the content and not from a key used
    // before.
    expect((await send(json, randomUUID(), card)).status).toBe(422)
  })

  it('goes to a learning space of its own account', async () => {
    const eventId = randomUUID()
    const event = {
      eventId,
      reviewedAt: new Date().toISOString(),
      resolution: { action: 'record_listening', elapsedMs: 60_000 },
    }
    const post = (space: string, key: string = eventId) =>
      server.ask(`/v1/learning-spaces/${space}/learning-events`, {
        token: token(),
        json: event,
        headers: { 'idempotency-key': key },
      })
    // The space of another account gets 404, the same as if it did not exist.
    expect((await post(manager.spaceId!)).status).toBe(404)
    const recorded = { status: 200, json: { status: 'recorded', eventId } }
    // The space is accepted by its public id and by its plain one. The second call repeats the
    // event under another key, and is still answered as recorded.
    expect(await post(publicId('spc_', learner.spaceId!))).toMatchObject(recorded)
    expect(await post(learner.spaceId!, 'another key')).toMatchObject(recorded)
    const completion = await server.ask(
      `/v1/learning-spaces/${learner.spaceId}/courses/lesson-1/completion`,
      {
        method: 'PUT',
        token: token(),
        json: { attempt: { answers: [] }, completedAt: event.reviewedAt },
        headers: { 'idempotency-key': randomUUID() },
      },
    )
    expect(completion.status).toBe(200)
  })
})

describe('a clip', () => {
  const id = randomUUID()
  const mediaDigest = 'ab'.repeat(32)
  beforeAll(() => server.services.control.addClip({ id, mediaDigest, startMs: 0, endMs: 4000 }))
  // The expected values say where the caller believes the clip to be; the server compares them
  // before it moves anything.
  const move = (account: TestAccount, startMs: number, expectedStartMs: number) =>
    server.ask(`/v1/clips/${publicId('clp_', id)}/playback-window`, {
      token: token(account),
      json: { startMs, endMs: 4000, expectedStartMs, expectedEndMs: 4000 },
    })
  const judge = (qualified: boolean, expectedQualified: boolean, reason?: string) =>
    server
      .call(`/v1/clips/${id}/qualification`, {
        token: token(manager),
        json: { qualified, expectedQualified, reason },
      })
      .then((response) => response.status)

  it('is moved by managers, from where they saw it', async () => {
    expect((await move(learner, 500, 0)).status).toBe(403)
    // Moving the start raises the clip's version to 2, while media and poster stay at 1.
    expect((await move(manager, 500, 0)).json).toEqual({
      clipId: id,
      startMs: 500,
      endMs: 4000,
      mediaDigest,
      available: true,
      notificationRevision: 2,
      resourceVersions: { media: 1, clip: 2, poster: 1 },
    })
    // The clip now starts at 500, so a move that expects 0 is out of date.
    expect((await move(manager, 900, 0)).status).toBe(409)
  })

  it('is judged with a reason when it does not qualify', async () => {
    // The refusal for lack of a reason must leave the clip qualified, or the next call would not
    // get 204. After that the clip is disqualified, so expecting it to be qualified is a conflict.
    expect(await judge(false, true)).toBe(422)
    expect(await judge(false, true, 'subtitle')).toBe(204)
    expect(await judge(false, true, 'subtitle')).toBe(409)
  })
})
