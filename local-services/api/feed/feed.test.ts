import { randomUUID } from 'node:crypto'
import { beforeEach, describe, expect, it } from 'vitest'
import { validateEntries } from '@/dictionary/store/dictionaryEntry'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { getWord } from '../../content/contentById.ts'
import { firstDays } from '../../content/firstDay.ts'
import { loadContent } from '../../content/loadContent.ts'
import { setUpLocalServices } from '../../testServices.ts'
import { publicId } from '../ids.ts'
import { DAY_MS, firstBook, type Item, newLearner, NOON } from '../learner.fixture.ts'
import { isGuestMedia } from './guests.ts'

const server = setUpLocalServices()
let learner: Awaited<ReturnType<typeof newLearner>>
beforeEach(async () => {
  server.services.control.clock.set(NOON)
  learner = await newLearner(server)
})
const words = firstBook().wordIds
const idsOf = (items: Item[]) => items.map((item) => item.identityId)
const promiseFirstDay = (level?: string) =>
  learner.put('account_settings', {
    key: 'onboarding.record',
    value: JSON.stringify({ answers: { level } }),
  })
const goForward = (ms: number) => server.services.control.clock.advance(ms)

describe("the day's plan", () => {
  it('brings clips that the application accepts, with their words and a grant that expires', async () => {
    const { json } = await learner.page('plan')
    validateEntries(json.dictionary.entries)
    for (const { clipId, identityId, material } of json.items) {
      const clip = projectClipMaterial(clipId, material, publicId('idn_', identityId), new Set())
      expect(clip?.transcript.tokens.some((token) => token.isTarget)).toBe(true)
      expect(json.dictionary.entries).toContainEqual(expect.objectContaining({ id: identityId }))
    }

    const { material, playback } = json.items[0]
    const video = () => server.call(`/v1/media/${material.mediaDigest}?playback=${playback.ticket}`)
    const poster = await server.call(`/v1/media/${material.poster.digest}`, {
      token: learner.token,
    })
    expect(poster.headers.get('content-type')).toMatch(/^image\//)
    expect((await video()).headers.get('content-type')).toBe('video/mp4')
    server.services.control.clock.set(playback.expiresAt)
    expect((await video()).status).toBe(401)
  })

  it('holds as many new words as the target, whatever is answered between its pages', async () => {
    learner.put('learning_spaces', { id: learner.spaceId!, daily_new_target: 5 })
    const first = (await learner.page('plan')).json
    for (const { identityId } of first.items.slice(0, 2)) await learner.watch(identityId)
    const second = (await learner.page('plan', first.nextCursor)).json
    const items: Item[] = [...first.items, ...second.items]

    expect(second).toMatchObject({ hasMore: false, nextCursor: null })
    expect(new Set(idsOf(items)).size).toBe(5)
    expect(new Set(items.map((item) => item.clipId)).size).toBe(5)
    expect(await learner.feed('plan')).toHaveLength(3)
    const extra = idsOf((await learner.page('extra_new')).json.items)
    expect(extra.filter((id) => !idsOf(items).includes(id))).toHaveLength(3)
  })

  it.each(['before', 'after'])(
    'begins with the clips and the pace of onboarding, whose answers come %s the space',
    async (moment) => {
      const { control } = server.services
      const account = await control.createAccount({ withoutSpace: true })
      const token = control.accessToken(account)
      const ask = (path: string, json: object, headers = {}) =>
        server.ask(path, { token, json, headers })
      const steps = [
        () =>
          ask(
            '/v1/state/transactions',
            {
              protocolVersion: 1,
              batch: [
                {
                  op: 'PUT',
                  table: 'account_settings',
                  id: randomUUID(),
                  opData: {
                    key: 'onboarding.record',
                    value: JSON.stringify({
                      answers: { level: 'mivelo-basic:basic', dailyMinutes: 5 },
                    }),
                  },
                },
              ],
            },
            { 'idempotency-key': `state.1.onboarding.${randomUUID()}` },
          ),
        () => ask('/v1/account/learning/initialize', { supportLanguage: 'en', timeZone: 'UTC' }),
      ]
      for (const step of moment === 'before' ? steps : steps.reverse())
        expect((await step()).status).toBe(200)
      const { json } = await ask('/v1/me/learning-feed/pages', {
        targetLanguage: 'ja',
        mode: 'plan',
        limit: 8,
      })
      expect(json.items.map(({ clipId }: Item) => clipId)).toEqual(
        firstDays().T2_a1.map(({ clipId }) => clipId),
      )
    },
  )

  it.each([3, 20])(
    'with %i new words brings another for each that is marked, in a clip that was not shown yet',
    async (target) => {
      promiseFirstDay()
      learner.put('learning_spaces', { id: learner.spaceId!, daily_new_target: target })
      const shown = await learner.feed('plan')
      // A device drops the new words whose clip it has shown.
      const isNews = ({ identityId, clipId }: Item) =>
        !shown.some((item) => item.identityId === identityId || item.clipId === clipId)
      for (let marked = 0; marked < 2 * target; marked += 1) {
        learner.put('manual_mastery', { identity_id: shown[marked]!.identityId, mastered: 1 })
        shown.push(...(await learner.feed('plan')).filter(isNews))
        expect(shown.length - marked).toBeGreaterThan(target)
      }
    },
  )

  it("follows the learner's choice of books, and of the promised words keeps those that were met", async () => {
    promiseFirstDay('mivelo-basic:advanced')
    const [met, unmet] = idsOf(await learner.feed('plan'))
    await learner.watch(met!)
    const { id: wordbook_id, wordIds } = loadContent().books.find(({ level }) => level === 'N4')!
    const { rows } = server.services.control
    const [chosen] = rows.list(learner.accountId, 'space_active_wordbooks')
    learner.put('space_active_wordbooks', { ...chosen, wordbook_id })
    const planned = idsOf(await learner.feed('plan'))
    expect(planned).toEqual(wordIds.slice(0, planned.length))
    expect(planned).not.toContain(unmet)
    expect(idsOf(await learner.feed('recall'))).toEqual([met])
  })

  it('asks no word of a book that was given up, unless it was promised', async () => {
    for (const word of words.slice(0, 60)) await learner.watch(word)
    const { id: wordbook_id } = loadContent().books.find(({ level }) => level === 'N4')!
    const [chosen] = server.services.control.rows.list(learner.accountId, 'space_active_wordbooks')
    learner.put('space_active_wordbooks', { ...chosen, wordbook_id })
    expect(await learner.feed('recall')).toEqual([])
  })

  it('brings due words back once a day, up to the cap, and never a mastered one', async () => {
    learner.put('learning_spaces', { id: learner.spaceId!, daily_new_target: 0 })
    learner.put('account_settings', { key: 'learning.review_cap', value: '{"cap":2}' })
    for (const word of words.slice(0, 4)) await learner.watch(word)
    learner.put('manual_mastery', { identity_id: words[0], mastered: 1 })
    expect(await learner.feed('plan')).toEqual([])

    goForward(DAY_MS)
    expect(idsOf(await learner.feed('plan'))).toEqual([words[1], words[2]])
    await learner.watch(words[1]!)
    expect(await learner.feed('plan')).toMatchObject([{ identityId: words[2], kind: 'review' }])
    expect(idsOf(await learner.feed('recall'))).toEqual(words.slice(1, 4))
  })

  it('asks a word over a picture that shows something else, if it has one', async () => {
    const { clips, words: taught } = loadContent()
    const isDrawn = (clipId: string, wordId: string) =>
      clips.find(({ id }) => id === clipId)!.drawnWordIds.includes(wordId)
    const shown = taught.find(
      ({ id, level, clipIds }) =>
        level === 'N5' && new Set(clipIds.map((clipId) => isDrawn(clipId, id))).size === 2,
    )!
    for (let meetings = 0; meetings < shown.clipIds.length; meetings += 1) {
      await learner.watch(shown.id)
      const [question] = await learner.feed('recall')
      expect(isDrawn(question!.clipId, shown.id)).toBe(false)
    }
  })

  it('has cursors that serve one learner, one mode and one day', async () => {
    const { nextCursor } = (await learner.page('plan')).json
    const expired = { status: 410, json: { code: 'LEARNING_FEED_CURSOR_EXPIRED' } }
    expect(await (await newLearner(server)).page('plan', nextCursor)).toMatchObject(expired)
    expect(await learner.page('recall', nextCursor)).toMatchObject(expired)
    expect((await learner.page('plan', nextCursor)).status).toBe(200)
    goForward(DAY_MS)
    expect(await learner.page('plan', nextCursor)).toMatchObject(expired)
  })
})

describe('the clips of a word', () => {
  const { id: targetId, clipIds } = getWord(words.at(-1)!)!
  const sideways = async (targets: object[]) =>
    (await learner.ask('feed/horizontal', { limit: 1, targets, supportLanguage: 'zh-Hant' })).json

  it('come in pages, for as many words as the limit', async () => {
    const unknown = randomUUID()
    const first = await sideways(
      [unknown, targetId, words[0]].map((id) => ({ targetId: id, count: 2 })),
    )
    expect(first).toMatchObject({
      skipped: [unknown],
      targets: [{ identityId: targetId, clipIds: clipIds.slice(0, 2), cursor: 2, hasMore: true }],
      exhausted: false,
    })
    expect(Object.keys(first.playbackByClip)).toEqual(clipIds.slice(0, 2))
    expect(first.tables.cache_space_clip_materials[0].material.transcript.supportLanguage).toBe(
      'zh-Hant',
    )
    expect(await sideways([{ targetId, count: 40, cursor: 2 }])).toMatchObject({
      targets: [{ clipIds: clipIds.slice(2), hasMore: false }],
      exhausted: true,
    })
  })

  it('leave out what the learner reported, and for all but managers what a manager then revokes', async () => {
    const manager = await newLearner(server, { manager: true })
    const clip = `/v1/clips/${clipIds[0]}`
    learner.put('clip_quality_reports', { clip_id: clipIds[0], reason: 'subtitle', note: 'typo' })
    expect((await sideways([{ targetId, count: 1 }])).targets[0].clipIds).toEqual([clipIds[1]])
    expect((await learner.ask(`${clip}/review`)).status).toBe(403)
    expect(await manager.read(`${clip}/review`)).toMatchObject({
      qualified: true,
      openReporterCount: 1,
      reasons: [{ reason: 'subtitle', count: 1, latestNote: 'typo' }],
    })

    const verdict = { qualified: false, expectedQualified: true, reason: 'subtitle' }
    await manager.ask(`${clip}/qualification`, verdict)
    expect(await manager.read(`${clip}/review`)).toMatchObject({ qualified: false, reasons: [] })
    const other = await newLearner(server)
    const firstFor = async ({ ask }: typeof learner) =>
      (
        await ask('feed/horizontal', {
          limit: 1,
          targets: [{ targetId, count: 1 }],
          supportLanguage: 'en',
        })
      ).json.targets[0].clipIds[0]
    expect([await firstFor(other), await firstFor(manager)]).toEqual([clipIds[1], clipIds[0]])

    await manager.ask(`${clip}/qualification`, { qualified: true, expectedQualified: false })
    expect(await firstFor(other)).toBe(clipIds[0])
  })

  it('carry the window that a manager has set, under a higher version', async () => {
    const manager = await newLearner(server, { manager: true })
    const clip = `/v1/clips/${clipIds[2]}`
    const { endMs } = (await manager.read(`${clip}/review`)).playbackWindow
    const move = (to: number) =>
      manager.ask(`${clip}/playback-window`, {
        startMs: 200,
        endMs: to,
        expectedStartMs: 0,
        expectedEndMs: endMs,
      })
    expect((await move(endMs + 1)).status).toBe(422)
    await move(endMs)
    const { json } = await learner.ask('materials', {
      clipIds: [clipIds[2]],
      supportLanguage: 'en',
    })
    expect(json.tables.cache_space_clip_materials[0].material).toMatchObject({
      playbackStartMs: 200,
      resourceVersions: { media: 1, clip: 2, poster: 1 },
      notificationRevision: 2,
    })
  })

  it('give neither a grant nor a material once they are withdrawn', async () => {
    server.services.control.withdrawClip(clipIds[0]!)
    const wanted = { clipIds: clipIds.slice(0, 2), supportLanguage: 'en' }
    const { grants } = (await learner.ask('/v1/me/access/clip-playback', wanted)).json
    const { tables } = (await learner.ask('materials', wanted)).json
    expect(Object.keys(grants)).toEqual([clipIds[1]])
    expect(tables.cache_space_clip_materials).toMatchObject([{ clip_id: clipIds[1] }])
  })
})

describe('a guest', () => {
  const token = `guest_${randomUUID()}`
  const ask = (direction: string, json = {}, query = '') =>
    server.ask(`/v1/guest/feed/${direction}${query}`, {
      token,
      json: { supportLanguage: 'en', ...json },
    })

  it.each([
    { level: undefined, tier: 'T1_intro' },
    { level: 'mivelo-basic:intermediate-1', tier: 'T3_a2' },
    { level: 'mivelo-basic:advanced', tier: 'T4_b1' },
  ] as const)('begins with the clips that were promised at level $level', async (guest) => {
    const query = guest.level && `?level=${guest.level}`
    const { limit, rows } = (await ask('vertical', {}, query)).json
    expect(rows).toHaveLength(limit)
    for (const [index, { wordId, clipId }] of firstDays()[guest.tier].entries()) {
      const { targetId } = rows[index]
      const [clip] = (await ask('horizontal', { targetId, limit: 1 }, query)).json.clips
      expect([targetId, clip.clipId]).toEqual([publicId('idn_', wordId), publicId('clp_', clipId)])
      expect((await server.call(`/v1/media/${clip.mediaDigest}`, { token })).status).toBe(200)
    }
  })

  it('pages through the clips of each word', async () => {
    const { rows } = (await ask('vertical')).json
    const { targetId } = rows[1]
    const first = (await ask('horizontal', { targetId, limit: 2 })).json
    const rest = (await ask('horizontal', { targetId, limit: 20, after: first.nextCursor })).json
    expect([...first.clips, ...rest.clips].map((clip) => clip.clipId).sort()).toEqual(
      getWord(firstDays().T1_intro[1]!.wordId)!
        .clipIds.map((id) => publicId('clp_', id))
        .sort(),
    )
    expect(first.clips[0].transcript.tokens).toContainEqual(
      expect.objectContaining({ identityId: targetId }),
    )
  })

  it('reaches nothing else', async () => {
    const other = loadContent().clips.find(({ media }) => !isGuestMedia(media.digest))!
    expect((await server.call(`/v1/media/${other.media.digest}`, { token })).status).toBe(403)
    const untaught = loadContent().words.find(({ level, clipIds }) => !level && clipIds.length > 0)!
    expect((await ask('horizontal', { targetId: untaught.id, limit: 6 })).status).toBe(404)
    const grants = await server.ask('/v1/me/access/clip-playback', { token, json: { clipIds: [] } })
    expect(grants.status).toBe(401)
    expect((await server.ask('/v1/guest/feed/vertical', { json: {} })).status).toBe(401)
  })
})

it.each([
  ['/v1/me/learning-feed/pages', { targetLanguage: 'ja', mode: 'plan', limit: 9 }],
  ['/v1/me/learning-feed/pages', { targetLanguage: 'ja', mode: 'all', limit: 8 }],
  ['/v1/me/access/clip-playback', { clipIds: [null] }],
  ['feed/horizontal', { limit: 1, supportLanguage: 'en', targets: [null] }],
  ['materials', { clipIds: [], supportLanguage: 'fr' }],
  ['learning-events', { eventId: randomUUID(), reviewedAt: '+275760-09-13T00:00:00Z' }],
  [
    '/v1/dictionary/search',
    { text: '', supportLanguage: 'en', count: 1, revision: 4, variants: [1], deconjugations: [] },
  ],
  ['/v2/dictionary/search', { text: 'x', supportLanguage: 'en' }],
])('refuses a bad request to %s', async (path, json) => {
  expect(await learner.ask(path, json)).toMatchObject({
    status: 422,
    json: { code: 'VALIDATION_FAILED' },
  })
})
