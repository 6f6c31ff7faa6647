import { expect, it, vi } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { pendingLearningEvents, saveLearningEvent } from '@/learning/progress/learningEvents'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { asUuid, identityOfTarget } from '@/lib/ids/publicIds'
import { powerSyncDatabase } from '@/lib/replica/userData'
import type { StreamEntry } from '../sessionState'
import { startSession } from './session.fixture'

const learners = setUpLearners()
type Feed = Awaited<ReturnType<typeof startSession>>

const rowGrows = ({ session }: Feed) =>
  eventually(() => expect(session.getClipGroups()[0]!.ids.length).toBeGreaterThan(1))

it('records one event for a word that was watched and left, with the clip that it was left from', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const first = await feed.watch()
  await rowGrows(feed)
  feed.session.selectPage(1)
  const second = await feed.watch()
  feed.selectWord(1)
  expect(feed.page(second).reviewStatus).toBe('pending')
  await eventually(() => expect(feed.page(second).reviewStatus).toBe('committed'))

  feed.session.selectStreamEntry(first)
  await feed.watch()
  feed.selectWord(1)
  feed.session.settleCurrentPage()
  const { clipId, contentProjectionDigest } = feed.page(second).material
  expect(feed.page(first).reviewStatus).toBe('unreviewed')
  expect(await pendingLearningEvents(learner.space)).toMatchObject([
    { eventId: asUuid('rev_', first), clipId: asUuid('clp_', clipId), contentProjectionDigest },
  ])
  learner.upload()
  await eventually(() => expect(learner.events()).toMatchObject([{ fact: 'watch' }]))
})

it('names the content that the learner saw, when it was corrected after the pull', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const contentProjectionDigest = 'c'.repeat(64)
  await rowGrows(feed) // fetching the word's other clips may store this one again
  await powerSyncDatabase.execute(
    "UPDATE cache_space_clip_materials SET material = json_set(material, '$.contentProjectionDigest', ?)",
    [contentProjectionDigest],
  )
  await feed.session.rebindContent()
  const stepId = await feed.watch()
  feed.session.settleCurrentPage()
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
  expect(await pendingLearningEvents(learner.space)).toMatchObject([{ contentProjectionDigest }])
})

it.each<{ why: string; act: (feed: Feed, stepId: string) => unknown }>([
  { why: 'it was left before its end', act: ({ session }, id) => session.reportFirstFrame(id) },
  { why: 'no frame was seen', act: ({ session }, id) => session.reportPlaybackEnded(id) },
])('records nothing for a word when $why', async ({ act }) => {
  const feed = await startSession(await learners.signIn())
  await feed.playable()
  const { stepId } = feed.selected().step
  await act(feed, stepId)
  feed.selectWord(1)
  expect(feed.page(stepId).reviewStatus).toBe('unreviewed')
})

it.each<{ when: string; act: (feed: Feed, stepId: string) => unknown }>([
  {
    when: 'it is left from another of its clips',
    async act(feed) {
      await rowGrows(feed)
      feed.session.selectPage(1)
    },
  },
  {
    when: 'its player fails afterwards',
    act: ({ session }, id) => session.reportPlaybackError(id, new Error('Broken.')),
  },
  {
    when: 'the application was left meanwhile',
    act({ session }) {
      session.setMediaActive(false)
      session.setMediaActive(true)
    },
  },
])('counts a word that was watched, also when $when', async ({ act }) => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stepId = await feed.watch()
  await act(feed, stepId)
  feed.selectWord(1)
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
  const clipId = asUuid('clp_', feed.page(stepId).material.clipId)
  expect(await pendingLearningEvents(learner.space)).toMatchObject([{ clipId }])
})

it('counts a word whose clip ends while its new picture is being fetched', async () => {
  const feed = await startSession(await learners.signIn())
  await feed.playable()
  const { step, material } = feed.selected()
  feed.session.reportFirstFrame(step.stepId)
  await powerSyncDatabase.execute(
    `INSERT OR REPLACE INTO local_clip_versions (id, revision, available, resources)
     VALUES (?, 9, 1, '{"poster":9}')`,
    [asUuid('clp_', material.clipId)],
  )
  await feed.session.rebindContent()
  feed.session.reportPlaybackEnded(step.stepId)
  expect(feed.page(step.stepId)).toMatchObject({ contentPending: true, watchedToEnd: true })
})

it('records nothing on the way back, but at the end of the batch', async () => {
  const feed = await startSession(await learners.signIn())
  feed.selectWord(1)
  const stepId = await feed.watch()
  feed.selectWord(0)
  expect(feed.page(stepId).reviewStatus).toBe('unreviewed')
  feed.selectWord(1)
  await feed.watch()
  feed.session.settleCurrentPage()
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
})

it.each<{ by: string; again: (feed: Feed) => void }>([
  { by: 'a retry', again: ({ session }) => session.retry() },
  { by: 'the end of the session', again: ({ session }) => session.dispose() },
])('saves what failed to save by $by, even when its page is gone', async ({ again }) => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stepId = await feed.watch()
  const device = await getDeviceDatabase()
  await device.execute(
    `CREATE TRIGGER disk_full BEFORE INSERT ON ps_data_local__local_device_receipts
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  )
  feed.selectWord(1)
  const leftAt = new Date().toISOString()
  await eventually(() => expect(feed.state().reviewError).toBeDefined())
  expect(feed.page(stepId).reviewStatus).toBe('error')

  await device.execute('DROP TRIGGER disk_full')
  feed.session.omitReportedClip(feed.page(stepId).material.clipId)
  again(feed)
  await eventually(async () => expect(await pendingLearningEvents(learner.space)).toHaveLength(1))
  const [event] = await pendingLearningEvents(learner.space)
  expect(event!.reviewedAt <= leftAt).toBe(true)
  expect(feed.session.getPresentationSnapshot()).not.toHaveProperty(
    'reviewError',
    expect.any(Error),
  )
})

it('takes a word that is marked as known off the reviews, without an event', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stepId = await feed.watch()
  await rowGrows(feed)
  await feed.session.confirmMastery(stepId, () => Promise.reject(new Error('No sound.')))
  const row = feed.session.getClipGroups()[0]!.ids
  await eventually(() =>
    expect(new Set(row.map((id) => feed.page(id).reviewStatus))).toEqual(new Set(['skipped'])),
  )
  feed.selectWord(1)
  expect(feed.page(stepId).reviewStatus).toBe('skipped')
  expect(await pendingLearningEvents(learner.space)).toEqual([])
})

it('records no event for a known word that is left while its cue still plays', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stepId = await feed.watch()
  await feed.session.confirmMastery(stepId, async () => feed.selectWord(1))
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('skipped'))
  expect(await pendingLearningEvents(learner.space)).toEqual([])
})

it.each<{ when: string; before: (feed: Feed) => unknown; after: (feed: Feed) => unknown }>([
  {
    when: 'it is watched only then',
    before: () => {},
    async after(feed) {
      await feed.watch()
      feed.selectWord(1)
    },
  },
  {
    when: 'it was watched and left before',
    async before(feed) {
      await feed.watch()
      feed.selectWord(1)
    },
    after: () => {},
  },
])('counts a word whose mark as known is taken back, when $when', async ({ before, after }) => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  await feed.playable()
  const { stepId, target } = feed.selected().step
  await feed.session.confirmMastery(stepId, async () => {})
  await before(feed)
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('skipped'))
  await setManualMastery(learner.space, asUuid('tgt_', target.targetId)!, false)
  await eventually(() => expect(feed.page(stepId).reviewStatus).not.toBe('skipped'))
  await after(feed)
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
  expect(await pendingLearningEvents(learner.space)).toHaveLength(1)
})

it('counts a word that was left while it was being marked, when the mark fails', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stepId = await feed.watch()
  await powerSyncDatabase.execute(
    `CREATE TRIGGER disk_full BEFORE INSERT ON ps_data__manual_mastery
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  )
  const marking = feed.session.confirmMastery(stepId, async () => {})
  feed.selectWord(1)
  expect(feed.page(stepId).reviewStatus).toBe('unreviewed')
  await expect(marking).rejects.toThrow()
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
  expect(await pendingLearningEvents(learner.space)).toHaveLength(1)
})

it('records no event for a known word whose mark takes long to be written', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stepId = await feed.watch()
  const busy = Promise.withResolvers<void>()
  const writing = powerSyncDatabase.writeTransaction(() => busy.promise)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const marking = feed.session.confirmMastery(stepId, async () => {})
  feed.selectWord(1)
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  busy.resolve()
  await Promise.all([writing, marking])
  await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('skipped'))
  expect(await pendingLearningEvents(learner.space)).toEqual([])
})

it('brings no due word again that was answered in a review, and leaves the selected page', async () => {
  const learner = await learners.signIn({ history: { words: 8, days: 1 } })
  const feed = await startSession(learner)
  const due = feed.state().pages.filter(({ isNewWord }) => !isNewWord)
  const wordOf = ({ step }: StreamEntry) => step.target.targetId
  const [, selected, ...ahead] = due.map(wordOf)
  const words = feed.words()
  feed.selectWord(words.indexOf(selected!))
  for (const { step, material } of due) {
    await saveLearningEvent(learner.space, {
      eventId: crypto.randomUUID(),
      identityId: identityOfTarget(step.target.targetId)!,
      clipId: material.clipId,
      contentProjectionDigest: material.contentProjectionDigest,
      resolution: {
        action: 'recall_meaning',
        taskId: 'a'.repeat(64),
        assessmentKey: 'b'.repeat(64),
        displayedRevision: 1,
        recalled: true,
      },
      reviewedAt: new Date().toISOString(),
    })
  }
  const left = words.filter((word) => !ahead.includes(word))
  expect(feed.words().slice(0, left.length)).toEqual(left)
  expect(wordOf(feed.selected())).toBe(selected)

  feed.session.returnHome()
  await feed.session.start()
  expect(feed.words()).not.toHaveLength(0)
  expect(feed.words().filter((word) => due.map(wordOf).includes(word))).toEqual([])
})
