/*
 * Runs the content cache against a local server and the learner's database: materials are
 * installed, read back, trimmed, invalidated and fetched anew. The helpers work on one sample clip
 * whose versions and revision start at 1, and tests raise or lower these to make a material newer
 * or older. `learner.control` and `holdRequest` steer what the server answers and when. The later
 * tests turn to streamed clip versions, the catalog of wordbooks and the search for clips of
 * words.
 */
import { describe, expect, it, vi } from 'vitest'
import { clipMaterial } from '../../../local-services/content/clipMaterial.ts'
import { getClip } from '../../../local-services/content/contentById.ts'
import {
  madeUpUuid,
  sampleWord,
  setUpSignedInLearner,
} from '../../../local-services/signedInLearner.ts'
import { contentApi } from '@/lib/app-api/appApi'
import { asUuid, publicClip, publicIdentity } from '@/lib/ids/publicIds'
import { keepClipMaterials } from '@/lib/replica/trimClipMaterials'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { rememberPlaybackWindow } from './confirmedPlaybackWindow'
import { contentCatalog, ensureContentCatalog } from './contentCatalog'
import { claimContentVersions, openContentVersions } from './contentVersionsDatabase'
import { ensureClipContent } from './ensureClipContent'
import { installFeedPage, installTargetPage } from './installContent'
import { invalidateContent } from './invalidateContent'
import { loadCachedClipMaterials } from './loadCachedClipMaterials'
import { loadTargetClips } from './loadTargetClips'
import { clearClipVersionSync, observeClipVersions } from './observeClipVersions'

const learner = setUpSignedInLearner()
const cat = sampleWord('猫')
const [CLIP, OTHER_CLIP] = cat.clipIds as [string, string]
const VERSIONS = { media: 1, clip: 1, poster: 1 }

/**
 * `fields` replace whole properties, so a test that changes one resource version has to pass the
 * others along, or they are missing.
 */
const material = (fields: object = {}) => ({
  ...clipMaterial(getClip(CLIP)!, 'en'),
  resourceVersions: VERSIONS,
  notificationRevision: 1,
  ...fields,
})
/**
 * The same material is stored under each of the ids, which is enough where only the number or age
 * of rows matters.
 */
const install = (fields: object = {}, clipIds = [CLIP], supportLanguage = 'en') =>
  installFeedPage(learner.space, {
    supportLanguage,
    items: clipIds.map((clipId) => ({ clipId, material: material(fields) })),
  })
const readable = () => learner.values('SELECT clip_id FROM readable_clip_materials')
const cached = async () => {
  const { bodies } = await loadCachedClipMaterials(learner.space, [publicClip(CLIP)])
  return bodies.get(publicClip(CLIP))
}
/**
 * With no resource versions in the row, only the revision can keep a material out.
 */
const withdraw = (revision: number) =>
  powerSyncDatabase.execute(
    "INSERT OR REPLACE INTO local_clip_versions (id, revision, available, resources) VALUES (?, ?, 0, '{}')",
    [CLIP, revision],
  )
/**
 * Answers requests with 503 from here on.
 */
const goOffline = () => learner.control.plan(() => ({ status: 503 }))

describe('installing an answer', () => {
  it('stores all of it or nothing', async () => {
    await expect(install({}, [CLIP], 'zh-CN')).rejects.toMatchObject({
      key: '内容语言与当前选择不一致，请重试。',
    })
    const row = { id: CLIP, space_id: learner.space, clip_id: CLIP, material: material() }
    const page = { supportLanguage: 'en', tables: { cache_space_clip_materials: [row] } }
    // The material in this page is sound and the table beside it is not, so the whole page has to
    // be refused.
    const tables = { ...page.tables, manual_mastery: [{ id: 'x' }] }
    await expect(installTargetPage(learner.space, { ...page, tables })).rejects.toThrow(
      'Unexpected content cache table.',
    )
    const dictionary = { supportLanguage: 'en', entries: [{ id: cat.id }] }
    await expect(installTargetPage(learner.space, { ...page, dictionary })).rejects.toThrow(
      'Invalid dictionary',
    )
    // Recording versions is part of installing, so these have to be undone along with the rows.
    expect(await learner.values('SELECT id FROM local_clip_versions')).toEqual([])
    expect(await readable()).toEqual([])

    // A column that the table doesn't have doesn't keep the rest of the row from being stored.
    const hostile = { cache_space_clip_materials: [{ ...row, 'x); DROP TABLE y; --': 1 }] }
    await installTargetPage(learner.space, { ...page, tables: hostile })
    expect(await readable()).toEqual([CLIP])
  })

  it('never replaces a material by an older or an incomplete one', async () => {
    await install({ targetSubtitleId: 'kept', resourceVersions: { ...VERSIONS, poster: 2 } })
    // The three that follow fall short in one way each: poster version 1 is below the stored 2,
    // then the poster's version is missing, and then the versions are high but revision 0 is below
    // the least that is admitted.
    await install()
    await install({ resourceVersions: { media: 9, clip: 9 } })
    await install({ resourceVersions: { media: 9, clip: 9, poster: 9 }, notificationRevision: 0 })
    expect(await cached()).toMatchObject({ targetSubtitleId: 'kept' })
  })

  it('takes the newest of several versions in one answer, in whichever order', async () => {
    const version = (clip: number) => ({
      clipId: CLIP,
      material: material({ targetSubtitleId: `v${clip}`, resourceVersions: { ...VERSIONS, clip } }),
    })
    // The newest stands in the middle, so neither keeping the first nor keeping the last would
    // give `v3`.
    const items = [version(2), version(3), version(1)]
    await installFeedPage(learner.space, { supportLanguage: 'en', items })
    expect(await cached()).toMatchObject({ targetSubtitleId: 'v3' })
  })

  it('brings a withdrawn clip back only with a later revision', async () => {
    await withdraw(5)
    // Equal to the revision of the withdrawal, which isn't enough. The 6 below is.
    await install({ notificationRevision: 5 })
    expect(await cached()).toBeUndefined()
    await install({ notificationRevision: 6 })
    expect(await readable()).toEqual([CLIP])
  })

  it('keeps the 200 newest materials, and those that are in use', async () => {
    const newer = Array.from({ length: 200 }, (_, index) => madeUpUuid(index))
    // Names the clip as in use until released. An id that can't be decoded must not upset the
    // trim.
    const release = keepClipMaterials(() => ['nonsense', publicClip(CLIP)])
    await install()
    // Makes the clip the oldest, and so the first to go once nothing holds it.
    await powerSyncDatabase.execute("UPDATE cache_space_clip_materials SET updated_at = '2020'")
    await install({}, newer)
    // 200 newest and the one in use.
    expect(await readable()).toHaveLength(201)
    release()
    // Installs a clip that is there already, to have the trim run again without the hold: 201
    // become 200, and the one from 2020 is gone.
    await install({}, newer.slice(0, 1))
    expect(await readable()).toHaveLength(200)
    expect(await cached()).toBeUndefined()
  })

  it('keeps what it has just stored, however old the server calls it', async () => {
    await install(
      {},
      Array.from({ length: 200 }, (_, index) => madeUpUuid(index)),
    )
    // By its date this row is the oldest of 201, yet it has to outlast the trim of its own
    // install.
    const row = {
      id: CLIP,
      space_id: asUuid('spc_', learner.space),
      clip_id: CLIP,
      material: material(),
      updated_at: '2020',
    }
    const tables = { cache_space_clip_materials: [row] }
    await installTargetPage(learner.space, { supportLanguage: 'en', tables })
    expect(await cached()).toBeDefined()
  })
})

describe('ensureClipContent', () => {
  it('fetches a clip with the entries of its words, and again after a day', async () => {
    const requests = vi.spyOn(contentApi, 'materials')
    // The public id and the UUID name the same clip, and the nonsense is passed over. Two calls at
    // once and a third after them share a single request.
    const ensure = () => ensureClipContent(learner.space, [publicClip(CLIP), CLIP, 'nonsense'])
    await Promise.all([ensure(), ensure()])
    await ensure()
    expect(requests).toHaveBeenCalledTimes(1)
    expect(await readable()).toEqual([CLIP])
    expect(await learner.values('SELECT word FROM cache_study_entries')).toContain('猫')

    // Moves the time of fetching back by 86,400,000 ms, a whole day, instead of waiting for it.
    await powerSyncDatabase.execute(
      'UPDATE content_cache_entries SET fetched_at = fetched_at - 86400000',
    )
    await ensure()
    expect(requests).toHaveBeenCalledTimes(2)
  })

  it('asks for 40 at a time and for none that is withdrawn, and drops what is no more', async () => {
    const clips = Array.from({ length: 85 }, (_, index) => madeUpUuid(index))
    await install({}, clips.slice(0, 1))
    // With `false` the materials stay readable but have to be fetched again, which the next test
    // relies on too.
    await invalidateContent(undefined, false)
    await withdraw(1)
    const requests = vi.spyOn(contentApi, 'materials')
    await ensureClipContent(learner.space, [CLIP, ...clips])
    // 86 clips are passed and the withdrawn one is left out, so 85 are asked for: 40, 40 and 5.
    expect(requests.mock.calls.map(([, body]) => Reflect.get(body, 'clipIds').length)).toEqual([
      40, 40, 5,
    ])
    // The first made-up clip was stored, but the server doesn't know it, so its material goes.
    expect(await readable()).toEqual([])
  })

  it('makes do with old materials while the server is away, but not with missing ones', async () => {
    await install()
    await invalidateContent(undefined, false)
    goOffline()
    // Resolves despite the 503, because the old material is there. The second call fails over
    // `OTHER_CLIP`, which was never stored.
    await ensureClipContent(learner.space, [CLIP])
    await expect(ensureClipContent(learner.space, [CLIP, OTHER_CLIP])).rejects.toMatchObject({
      status: 503,
    })
  })

  it('fetches a clip anew whose stored material is misshapen', async () => {
    const { transcript } = material()
    // Turning this object into text would throw, as its `toString` isn't a function. Such a
    // material has to count as missing and not make the call fail.
    await install({ transcript: { ...transcript, targetText: { toString: 0 } } })
    await ensureClipContent(learner.space, [CLIP, OTHER_CLIP])
    expect(await cached()).toMatchObject({ transcript: { targetText: transcript.targetText } })
  })

  it('stores nothing of an answer that was under way when the cache was cleared', async () => {
    const request = learner.holdRequest('/materials')
    const ensuring = ensureClipContent(learner.space, [CLIP])
    // Makes sure that the cache is cleared after the request has gone out and before its answer
    // can be stored.
    await request.arrived
    await invalidateContent()
    request.release()
    await expect(ensuring).rejects.toThrow('Content request belongs to an ended account session.')
    expect(await readable()).toEqual([])
  })
})

it('keeps a confirmed window against older materials and older windows', async () => {
  // `clip` serves as the notification revision too, so a higher number is newer in both respects.
  const window = (clip: number, startMs: number) => ({
    clipId: CLIP,
    startMs,
    endMs: 900,
    mediaDigest: getClip(CLIP)!.media.digest,
    available: true,
    notificationRevision: clip,
    resourceVersions: { ...VERSIONS, clip },
  })
  await install()
  await rememberPlaybackWindow(window(6, 100))
  // Version 5 comes after 6 and is dropped, so the start stays at 100 and not 50.
  await rememberPlaybackWindow(window(5, 50))
  // Clip version 1 is below the confirmed 6, so this material isn't admitted.
  await install()
  expect(
    await learner.values("SELECT material ->> 'playbackStartMs' FROM readable_clip_materials"),
  ).toEqual([100])

  // Clip version 7 is above 6, so the material's own start of 300 holds. Its revision of 1 is no
  // hindrance, since a lower revision counts only against withdrawn clips.
  await install({ playbackStartMs: 300, resourceVersions: { ...VERSIONS, clip: 7 } })
  expect(await cached()).toMatchObject({ playbackStartMs: 300 })
})

it('hears from the server that a cached clip has changed, for as long as it is cached', async () => {
  observeClipVersions(learner.account.userId, true)
  await ensureClipContent(learner.space, [OTHER_CLIP])
  const versions = await openContentVersions()
  // Waits until the stream has brought the clip's first version, so that the revision below
  // arrives as a change to it.
  await expect.poll(() => versions.getAll('SELECT id FROM clip_content_versions')).toHaveLength(1)
  expect(await readable()).toEqual([OTHER_CLIP])

  const endMs = getClip(OTHER_CLIP)!.media.durationMs
  learner.control.reviseClip(OTHER_CLIP, { startMs: 100, endMs }, { startMs: 0, endMs })
  // The material stops being readable as soon as the newer version is known, and is back once it
  // has been fetched again.
  await expect.poll(readable).toEqual([])
  await ensureClipContent(learner.space, [OTHER_CLIP])
  expect(await readable()).toEqual([OTHER_CLIP])

  await invalidateContent()
  // With the cache cleared there is no clip left to follow, so the connection closes by itself.
  await expect.poll(() => versions.connected).toBe(false)
  await clearClipVersionSync()
  expect(await versions.getAll('SELECT id FROM local_owner')).toEqual([])
})

it("keeps the streamed versions for their account, and drops them for another's", async () => {
  const stop = observeClipVersions(learner.account.userId, true)
  await ensureClipContent(learner.space, [CLIP])
  const versions = await openContentVersions()
  const streamed = () => versions.getAll('SELECT id FROM clip_content_versions')
  await expect.poll(streamed).toHaveLength(1)
  stop()
  // With the stream closed, a change in the counts below can come only from claiming.
  await expect.poll(() => versions.connected).toBe(false)

  await claimContentVersions(versions, learner.account.userId)
  // The same account finds its versions again; claiming for another id empties the table.
  expect(await streamed()).toHaveLength(1)
  await claimContentVersions(versions, 'somebody else')
  expect(await streamed()).toEqual([])
  await clearClipVersionSync()
})

it('stops also while the server has not answered yet', async () => {
  const request = learner.holdRequest('/sync/stream')
  observeClipVersions(learner.account.userId, true)
  // Puts a clip into the cache, so there is something to follow and the stream is asked for.
  await install()
  await request.arrived
  // There is nothing to expect here: the test passes if this resolves while the answer is still
  // held back.
  await clearClipVersionSync()
  request.release()
})

it("begins with the built-in wordbooks, and then follows the server's catalog", async () => {
  const books = () => learner.values('SELECT wordbook_key FROM cache_wordbooks')
  const requests = vi.spyOn(contentApi, 'catalog')
  // The first call fills in the five built-in books without asking the server.
  await ensureContentCatalog()
  expect(await books()).toHaveLength(5)
  expect(requests).not.toHaveBeenCalled()

  const json = { packages: [], tables: { cache_wordbooks: [{ id: 'a', wordbook_key: 'only' }] } }
  learner.control.plan({ path: '/v1/content/catalog', status: 200, json })
  await ensureContentCatalog()
  // Polled, because the server's catalog may be stored after the call has resolved.
  await expect.poll(books).toEqual(['only'])
  await ensureContentCatalog()
  expect(requests).toHaveBeenCalledTimes(1)

  // `packages` has to be a list. The refused answer leaves the catalog from before in place.
  learner.control.plan({ path: '/v1/content/catalog', status: 200, json: { packages: {} } })
  await expect(contentCatalog(true)).rejects.toThrow('Invalid public content catalog.')
  expect(await contentCatalog()).toEqual(json)
})

describe('loadTargetClips', () => {
  it('tells words without clips from words that it could not ask about', async () => {
    const words = [cat.id, madeUpUuid(1)]
    const online = await loadTargetClips(learner.space, words)
    const clips = online.clips.get(publicIdentity(cat.id))!.map(({ clipId }) => clipId)
    expect(clips).toContain(CLIP)
    expect(online.confirmedEmpty).toEqual(new Set([publicIdentity(madeUpUuid(1))]))

    goOffline()
    // The clips now come from the cache. The made-up word is no longer confirmed as empty, since
    // the server couldn't be asked.
    expect(await loadTargetClips(learner.space, words)).toMatchObject({
      clips: online.clips,
      degraded: true,
      confirmedEmpty: new Set(),
    })
  })

  it('goes on with words and with pages until enough words have a clip of their own', async () => {
    // More words than the 64 that go into one request.
    const words = Array.from({ length: 70 }, (_, index) => madeUpUuid(index))
    const target = (word: number, clip: string, cursor = 0) => ({
      identityId: words[word],
      clipIds: [clip],
      cursor,
      hasMore: cursor > 0,
    })
    // Words 0 to 2 share one clip, so only one word has a clip of its own, and two are wanted.
    // Word 1 is followed up alone at cursors 20 and 40, while word 2 with its cursor of 12,000 is
    // not. As the third answer leaves the cursor at 40, the search moves on to word 3, the first
    // that hasn't been answered, and finds the second clip there.
    const answers = [
      [target(0, CLIP), target(1, CLIP, 20), target(2, CLIP, 12_000)],
      [target(1, CLIP, 40)],
      [target(1, OTHER_CLIP, 40)], // the cursor hasn't moved
      [target(3, OTHER_CLIP)],
    ]
    const requests = vi.spyOn(contentApi, 'targetClips').mockImplementation(async () => ({
      supportLanguage: 'en',
      tables: {},
      exhausted: false,
      targets: answers.shift(),
    }))
    await loadTargetClips(learner.space, words, { wanted: 2 })
    expect(
      requests.mock.calls.map(([, limit, targets]) => [limit, targets.length, targets[0]]),
    ).toMatchObject([
      [8, 64, { targetId: words[0] }],
      [1, 1, { targetId: words[1], cursor: 20 }],
      [1, 1, { targetId: words[1], cursor: 40 }],
      [8, 64, { targetId: words[3] }],
    ])
  })
})
