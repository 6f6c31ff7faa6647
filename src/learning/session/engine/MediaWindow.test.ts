import { afterEach, expect, it, vi } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { setDeviceNetwork } from '@/lib/device/deviceEnvironment'
import { PlaybackFailureError } from '@/lib/errors/requestErrors'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { player } from '@/platform/clip-preparation/index.node'
import { startSession } from './session.fixture'

const learners = setUpLearners()
const PAGES = '/v1/me/learning-feed/pages'
const GRANTS = '/v1/me/access/clip-playback'
afterEach(() => {
  setDeviceNetwork('wifi', true)
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

type Feed = Awaited<ReturnType<typeof startSession>>
const sourceCount = (feed: Feed) =>
  new Set(feed.state().pages.flatMap(({ step }) => step.clip.playbackUri ?? [])).size

/** Changes the grants in the answers to some paths, as a server that cuts views would give them. */
function changeGrants(changeFor: (path: string) => object) {
  const send = fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const response = await send(...request)
    if (!/pages|clip-playback/.test(response.url) || !response.ok) return response
    const body: unknown = JSON.parse(await response.text(), (_, value) =>
      value?.ticket ? { ...value, ...changeFor(new URL(response.url).pathname) } : value,
    )
    return Response.json(body)
  })
}
const VIEW = { view: 'a'.repeat(64), startMs: 0, endMs: 900 }

it('prepares the first clip at once, and fetches ahead only after its first frame', async () => {
  const feed = await startSession(await learners.signIn())
  await feed.playable()
  const { playbackUri: uri } = feed.selected().step.clip
  expect([...player.preparations.values()]).toMatchObject([{ uri, startup: true }])
  expect(player.preloaded).toEqual([])
  await feed.watch()
  await eventually(() => expect(player.preloaded).toHaveLength(5))
  expect(player.preloaded).not.toContain(uri)

  feed.session.setMediaActive(false)
  expect([sourceCount(feed), player.preloaded]).toEqual([0, []])
  await eventually(() => expect(player.preparations.size).toBe(0))
})

it.each<{ when: string; strain: (feed: Feed) => void }>([
  { when: 'offline', strain: () => setDeviceNetwork('none', false) },
  { when: 'short of memory', strain: ({ session }) => session.reportMemoryPressure() },
])('serves only the selected page when $when', async ({ strain }) => {
  const feed = await startSession(await learners.signIn())
  await feed.watch()
  await eventually(() => expect(sourceCount(feed)).toBeGreaterThan(1))
  strain(feed)
  await eventually(() => expect([sourceCount(feed), player.preloaded]).toEqual([1, []]))
  expect(feed.selected().firstFrameReady).toBe(true)
})

it("plays with the learner's token when a plain grant has run out", async () => {
  const learner = await learners.signIn()
  changeGrants(() => ({ view: undefined, expiresAt: 1 }))
  const feed = await startSession(learner)
  await feed.playable()
  expect(feed.selected().step.clip.playbackHeaders).toHaveProperty('Authorization')
  expect(player.preparations.size).toBe(1)
})

it.each([
  ['has run out when it comes, by a clock that is ahead', 1],
  ['is renewed without an expiry', undefined],
])('plays a view whose every grant %s', async (_, expiresAt) => {
  const learner = await learners.signIn()
  changeGrants((path) => ({ ...VIEW, expiresAt: path === GRANTS ? expiresAt : 1 }))
  const feed = await startSession(learner)
  await feed.playable()
  expect(learner.requests(GRANTS)).toBe(1)
})

it('asks once for grants that have run out when they come, by a clock that is ahead', async () => {
  const learner = await learners.signIn()
  let expiresAt = 1
  changeGrants(() => ({ view: undefined, expiresAt: expiresAt++ }))
  const feed = await startSession(learner)
  await feed.watch()
  await eventually(() => expect(learner.requests(GRANTS)).toBe(1))
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(learner.requests(GRANTS)).toBe(1)
})

it('gets the next clips ready again after their plain grants have run out', async () => {
  const learner = await learners.signIn()
  let expiresAt = Date.now() + 60_000
  changeGrants(() => ({ view: undefined, expiresAt }))
  const feed = await startSession(learner)
  await feed.watch()
  const next = () => feed.page(feed.session.getClipGroups()[1]!.selectedId)
  await eventually(() => expect(next().mediaStatus).toBe('ready'))
  const asked = learner.requests(GRANTS)

  vi.useFakeTimers({ toFake: ['Date'], now: expiresAt + 1000 })
  expiresAt += 3_600_000
  feed.session.setMediaActive(false)
  feed.session.setMediaActive(true)
  await feed.watch()
  await eventually(() => expect(next().mediaStatus).toBe('ready'))
  expect(learner.requests(GRANTS)).toBe(asked + 1)
})

it('asks once more for the grants of the next clips after a failure, but not at once', async () => {
  const learner = await learners.signIn()
  changeGrants((path) => ({ view: undefined, ...(path !== GRANTS && { expiresAt: 1 }) }))
  learners.control.plan({ path: GRANTS, status: 503 })
  const feed = await startSession(learner)
  await feed.watch()
  await eventually(() => expect(learner.requests(GRANTS)).toBe(1))
  const comeBack = () => {
    feed.session.setMediaActive(false)
    feed.session.setMediaActive(true)
    return feed.watch()
  }
  await comeBack()
  await feed.session.refreshPlan()
  expect(learner.requests(GRANTS)).toBe(1)

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 16_000 })
  await comeBack()
  const next = () => feed.page(feed.session.getClipGroups()[1]!.selectedId)
  await eventually(() => expect(next().mediaStatus).toBe('ready'))
  expect(learner.requests(GRANTS)).toBe(2)
})

it('does the same by itself when the server refuses a ticket, and shows a second refusal', async () => {
  const feed = await startSession(await learners.signIn())
  const refusal = new PlaybackFailureError({ domain: 'Http', httpStatus: 401, causes: [] })
  feed.session.reportPlaybackError(await feed.watch(), refusal)
  await feed.playable()
  expect(feed.selected().step.clip.playbackHeaders).toHaveProperty('Authorization')
  feed.session.reportPlaybackError(feed.selected().step.stepId, refusal)
  expect(feed.selected().mediaError).toBe(refusal)
})

it("renews a view's grant that the server refuses, and shows a second refusal", async () => {
  const learner = await learners.signIn()
  changeGrants(() => VIEW)
  const feed = await startSession(learner)
  const refusal = new PlaybackFailureError({ domain: 'Http', httpStatus: 403, causes: [] })
  feed.session.reportPlaybackError(await feed.watch(), refusal)
  await feed.playable()
  expect(learner.requests(GRANTS)).toBe(1)
  feed.session.reportPlaybackError(feed.selected().step.stepId, refusal)
  expect(feed.selected().mediaError).toBe(refusal)
})

it('renews the grants of views that have run out, all in one request', async () => {
  const learner = await learners.signIn()
  changeGrants((path) => (path === GRANTS ? VIEW : { ...VIEW, expiresAt: 1 }))
  const feed = await startSession(learner)
  await feed.playable()
  expect(feed.selected().playbackWindow).toEqual({ startMs: 0, endMs: 900 })
  feed.selectWord(2)
  await feed.playable()
  expect(learner.requests(GRANTS)).toBe(1)
})

it('opens the page on the device before the grants of its views are renewed', async () => {
  const learner = await learners.signIn()
  changeGrants((path) => (path === GRANTS ? { ...VIEW, view: 'b'.repeat(64) } : VIEW))
  const { session } = await startSession(learner)
  session.dispose()
  await eventually(() => expect(getSessionQueryClient().isMutating()).toBe(0))
  getSessionQueryClient().clear()

  learners.control.plan({ path: GRANTS, status: 503 })
  const feed = await startSession(learner)
  expect(feed.words()).toHaveLength(8)
  await eventually(() => expect(learner.requests(GRANTS)).toBe(1))
  await feed.session.refreshPlan()
  feed.session.retry()
  await feed.playable()
  expect(learner.requests(PAGES)).toBe(1)
})

it('backs off when a renewal names another view, until the learner retries', async () => {
  const learner = await learners.signIn()
  let renewed = { ...VIEW, view: 'b'.repeat(64) }
  changeGrants((path) => (path === GRANTS ? renewed : { ...VIEW, expiresAt: 1 }))
  const feed = await startSession(learner)
  await eventually(() => expect(feed.session.getClipGroups()[0]!.ids.length).toBeGreaterThan(1))
  await feed.session.refreshPlan()
  expect([learner.requests(GRANTS), feed.selected().mediaStatus]).toEqual([1, 'idle'])
  renewed = VIEW
  feed.session.retry()
  await feed.playable()
})

it('keeps a failed source failed until it is retried', async () => {
  const feed = await startSession(await learners.signIn())
  const error = new Error('Broken.')
  feed.session.reportPlaybackError(await feed.watch(), error)
  feed.session.reportMemoryPressure()
  expect(feed.session.getPresentationSnapshot()).toMatchObject({ mediaError: error })
  feed.session.retry()
  await feed.playable()
})

it('stops showing a clip that is withdrawn, and forgets that it was watched', async () => {
  const feed = await startSession(await learners.signIn())
  await feed.watch()
  await powerSyncDatabase.execute(
    `INSERT OR REPLACE INTO local_clip_versions (id, revision, available, resources) VALUES (?, 99, 0, '{}')`,
    [asUuid('clp_', feed.selected().material.clipId)],
  )
  await eventually(() =>
    expect(feed.selected().contentError).toMatchObject({ key: '视频暂不可用' }),
  )
  expect(feed.selected()).toMatchObject({
    watchedToEnd: false,
    step: { clip: { playbackUri: undefined } },
  })
})

it('fetches content that the cache has lost, and shows why when it cannot', async () => {
  const feed = await startSession(await learners.signIn())
  await eventually(() => expect(feed.session.getClipGroups()[0]!.ids.length).toBeGreaterThan(1))
  const restore = learners.control.plan({ path: '*/materials', status: 503, times: 100 })
  await powerSyncDatabase.execute('DELETE FROM cache_space_clip_materials')
  await eventually(() => expect(feed.selected().contentError).toBeDefined())
  restore()
  feed.session.recoverNetwork()
  await feed.playable()
})
