import { onlineManager } from '@tanstack/react-query'
import { afterEach, expect, it, vi } from 'vitest'
import { getWord } from '../../../../local-services/content/contentById.ts'
import type { ContentWord } from '../../../../local-services/content/Content.ts'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { pendingDailyNewTarget, saveDailyNewTarget } from '@/learning/progress/studyPlanSync'
import { recordBookSelection } from '@/learning/study/commands/bookSelection'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { prepareInterfaceLanguage } from '@/learning/study/languagePreference'
import { readFeedState } from '@/learning/progress/feedState'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { appApi } from '@/lib/app-api/appApi'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { closeReplica, initialization, isReplicaOpen } from '@/lib/replica/openReplica'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { removeStartCopies } from '@/lib/startup/startCopy'
import { markFirstFrame } from '@/lib/startup/startupMilestones'
import { invalidateLearningFeedFirstPage } from '../sources/firstFeedPage'
import { openSession, startSession } from './session.fixture'

const learners = setUpLearners()
const PAGES = '/v1/me/learning-feed/pages'
const GRANTS = '/v1/me/access/clip-playback'
afterEach(() => onlineManager.setOnline(true))

type Feed = ReturnType<typeof openSession>
const reaches = (feed: Feed, status: string) =>
  eventually(() => expect(feed.state().continuationStatus).toBe(status))

it('opens with its first clip ready to play, so that the feed is drawn once', async () => {
  const feed = openSession(await learners.signIn())
  const shown: unknown[] = []
  feed.session.subscribe(() => {
    if (feed.session.getSnapshot().status === 'active') shown.push(feed.selected())
  })
  await feed.session.start()
  expect(shown[0]).toMatchObject({ contentUnavailable: false, mediaStatus: 'ready' })
})

it('opens in a language that the server has not heard of yet, and leaves the clip alone', async () => {
  const learner = await learners.signIn()
  learners.control.plan({ path: '/v1/state/transactions', status: 503, times: Infinity })
  await prepareInterfaceLanguage(learner.space, 'zh-Hant').commit()
  const feed = await startSession(learner)
  feed.session.reportFirstFrame(feed.selected().step.stepId)
  await feed.session.rebindContent()
  expect(feed.selected()).toMatchObject({
    firstFrameReady: true,
    material: { transcript: { supportLanguage: 'zh-Hant' } },
  })
})

it('pulls more when four words are left, and then says that the plan has no more', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  expect(feed.words()).toHaveLength(8)
  feed.selectWord(2)
  expect(feed.state().continuationStatus).toBeUndefined()
  feed.selectWord(3)
  await reaches(feed, 'empty')
  expect(new Set(feed.words()).size).toBe(feed.words().length)
  expect(feed.words().length).toBeGreaterThan(8)

  feed.selectWord(8)
  feed.session.retryStreamEntries()
  await reaches(feed, 'empty')
  expect(learner.requests(PAGES)).toBe(2)
})

it.each([
  { lateness: '45 s after it was asked for', answers: [{}] },
  {
    lateness: 'when nobody waits for it any more',
    answers: [{ status: 410, json: { code: 'LEARNING_FEED_CURSOR_EXPIRED' } }, {}],
  },
])('loses no words to an answer that comes $lateness', async ({ answers }) => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const asked = learner.requests(PAGES)
  const arrivals = answers.map((answer) => {
    const { promise: after, resolve: arrive } = Promise.withResolvers<void>()
    learners.control.plan({ path: PAGES, after, ...answer })
    return arrive
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  feed.selectWord(7)
  for (const [at, arrive] of arrivals.entries()) {
    await eventually(() => expect(learner.requests(PAGES)).toBe(asked + at + 1))
    await vi.advanceTimersByTimeAsync(45_000)
    arrive()
  }
  await eventually(() => expect(feed.state().continuationStatus).not.toBe('loading'))
  vi.useRealTimers()
  feed.session.retryStreamEntries()
  await reaches(feed, 'empty')
  expect(feed.words()).toHaveLength(10)
})

it('goes on after an expired cursor, past the words that it shows', async () => {
  const feed = await startSession(await learners.signIn())
  learners.control.plan({
    path: PAGES,
    status: 410,
    json: { code: 'LEARNING_FEED_CURSOR_EXPIRED' },
  })
  feed.selectWord(7)
  await reaches(feed, 'empty')
  expect(feed.words().length).toBeGreaterThan(8)
  expect(new Set(feed.words()).size).toBe(feed.words().length)
})

it.each([
  { until: 'the learner retries', heal: (feed: Feed) => feed.session.retryStreamEntries() },
  {
    until: 'ten seconds have passed',
    heal(feed: Feed) {
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 })
      feed.session.requestStreamEntries()
    },
  },
])('waits after a failed continuation until $until', async ({ heal }) => {
  const feed = await startSession(await learners.signIn())
  learners.control.plan({ path: PAGES, status: 503 })
  feed.selectWord(7)
  await reaches(feed, 'error')
  feed.session.requestStreamEntries()
  expect(feed.state().continuationStatus).toBe('error')
  heal(feed)
  vi.useRealTimers()
  await reaches(feed, 'empty')
  expect(feed.words().length).toBeGreaterThan(8)
})

it('shows the words of a wordbook of which the server has not heard yet', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const before = feed.words()
  feed.session.dispose()
  const { id } = loadContent().books[1]!
  const selection = { scopeId: asUuid('spc_', learner.space)!, ids: [id], personal: [] }
  await recordBookSelection.prepare({ ...selection, at: new Date().toISOString() }).commit()
  learners.control.plan({ path: '/v1/state/transactions*', delayMs: 500 })
  feed.session.invalidateFirstPage()
  await Promise.all([feed.session.start(), ensureAccountData(true)])
  expect(feed.words()).not.toHaveLength(0)
  expect(before).not.toContain(feed.words()[0])
})

it('opens although the dictionary holds a word that this version can not store', async () => {
  const learner = await learners.signIn()
  const body = (text: string) => text.replace('"gloss":["', '"gloss":[],"newer":["')
  learners.control.plan({ path: PAGES, body })
  const feed = await startSession(learner)
  expect(feed.words()).toHaveLength(8)
})

it('starts by itself once the network is back', async () => {
  const learner = await learners.signIn()
  onlineManager.setOnline(false)
  const feed = await startSession(learner)
  expect(feed.session.getPresentationSnapshot()).toMatchObject({ status: 'error' })
  expect(feed.session.readRecoveryFailure()).toBeInstanceOf(Error)
  onlineManager.setOnline(true)
  feed.session.recoverNetwork()
  await feed.playable()
})

it('drops a page that comes after its end', async () => {
  const feed = openSession(await learners.signIn())
  const starting = feed.session.start()
  feed.session.returnHome()
  await starting
  expect(feed.session.getSnapshot()).toEqual({ status: 'idle' })
})

it('says until another day that there is nothing to learn when no book is chosen', async () => {
  const { session } = await startSession(await learners.signIn({ wordbooks: [] }))
  expect(session.getSnapshot()).toMatchObject({
    error: { key: '当前学习安排已完成。', name: 'NothingToLearnError' },
  })
  session.endIfOlderThan('2999-01-01')
  expect(session.getSnapshot().status).toBe('idle')
})

it("opens the day's first page again from the device, where no ticket lies", async () => {
  const learner = await learners.signIn()
  const first = await startSession(learner)
  const words = first.words()
  await first.playable()
  const ticket = new URL(first.selected().step.clip.playbackUri!).searchParams.get('playback')!
  first.session.dispose()
  const stored = await eventually(async () => {
    const { payload } = await (
      await getDeviceDatabase()
    ).get<{ payload: string }>('SELECT payload FROM local_device_values WHERE instr(id, ?)', [
      `learning-feed-first:${learner.space}`,
    ])
    return payload
  })
  expect(stored).not.toContain(ticket)
  // Nor the schedule of words that the page doesn't show, which may be thousands.
  expect(stored.match(/"phase"/g)).toHaveLength(words.length)

  // What is on the disk is published next, which would cancel a read that has begun meanwhile.
  await eventually(() => expect(getSessionQueryClient().isMutating()).toBe(0))
  getSessionQueryClient().clear()
  const second = await startSession(learner)
  expect(second.words()).toEqual(words)
  expect(learner.requests(PAGES)).toBe(1)

  // The first clip doesn't wait for the tickets, and the next one doesn't wait for the learner.
  await second.playable()
  expect(learner.requests(GRANTS)).toBe(0)
  await second.watch()
  const below = second.session.getClipGroups()[1]!.selectedId
  await eventually(() => expect(second.page(below).mediaStatus).toBe('ready'))
  expect(learner.requests(GRANTS)).toBe(1)
})

it.each([
  { from: 'the early copy', close: closeReplica },
  { from: 'the device', close: async () => removeStartCopies() },
])('goes on at the next start with the words that are left, from $from', async ({ close }) => {
  const learner = await learners.signIn()
  // Many learners know words that no feed will show.
  await setManualMastery(learner.space, loadContent().books[1]!.wordIds[0]!, true)
  const reviewSelected = async (feed: Feed) => {
    const stepId = await feed.watch()
    feed.selectWord(feed.words().indexOf(feed.page(stepId).step.target.targetId) + 1)
    await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
  }
  const restart = async (feed: Feed) => {
    await eventually(() => expect(getSessionQueryClient().isMutating()).toBe(0))
    feed.session.dispose()
    await close()
    initialization.reset()
    getSessionQueryClient().clear()
    return startSession(learner)
  }

  const first = await startSession(learner)
  const words = first.words()
  await reviewSelected(first)
  const second = await restart(first)
  expect(second.words()).toEqual(words.slice(1))
  expect(learner.requests(PAGES)).toBe(1)

  second.selectWord(3)
  await reaches(second, 'empty')
  const all = second.words()
  expect(all.length).toBeGreaterThan(7)
  expect(new Set([words[0], ...all]).size).toBe(all.length + 1)
  await reviewSelected(second)
  const third = await restart(second)
  expect(third.words()).toEqual(all.filter((_, at) => at !== 3))
  expect(learner.requests(PAGES)).toBe(2)
})

it('keeps no receipts of what it stored of the first page long ago', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  await feed.watch()
  feed.selectWord(1)
  const database = await getDeviceDatabase()
  const ofPage = `FROM local_device_receipts WHERE instr(resource_id, 'learning-feed-first:${learner.space}')`
  const receipts = () => database.getAll(`SELECT id ${ofPage}`)
  await eventually(async () => expect((await receipts()).length).toBeGreaterThan(1))
  await eventually(() => expect(getSessionQueryClient().isMutating()).toBe(0))
  await database.execute(
    `UPDATE local_device_receipts SET committed_at = '2000-01-01' WHERE id IN (SELECT id ${ofPage})`,
  )
  invalidateLearningFeedFirstPage(learner.space)
  await eventually(async () => expect(await receipts()).toHaveLength(1))
})

it('opens before the replica, and then takes away what was withdrawn or reported', async () => {
  const learner = await learners.signIn()
  const first = await startSession(learner)
  const [withdrawn, ...kept] = first.words()
  await powerSyncDatabase.execute('UPDATE local_clip_versions SET available = 0 WHERE id = ?', [
    asUuid('clp_', first.selected().step.clip.clipId),
  ])
  first.session.dispose()
  const restart = async () => {
    // The next start reads what this one writes: that a clip was reported is still on its way.
    await eventually(() => expect(getSessionQueryClient().isMutating()).toBe(0))
    await closeReplica()
    initialization.reset()
    getSessionQueryClient().clear()
    return openSession(learner)
  }

  const second = await restart()
  const early: unknown[] = []
  second.session.subscribe(() => isReplicaOpen() || early.push(second.selected()))
  await second.session.start()
  expect(early[0]).toMatchObject({
    contentUnavailable: false,
    step: { target: { targetId: withdrawn } },
  })
  expect(second.words()).toEqual(kept)

  second.session.omitReportedClip(second.selected().step.clip.clipId)
  second.session.dispose()
  const third = await restart()
  await third.session.start()
  expect(learner.requests(PAGES)).toBe(2)
})

it('asks the server when everything was withdrawn that was there before the replica', async () => {
  const learner = await learners.signIn()
  learner.upload()
  await saveDailyNewTarget(learner.space, 1)
  await eventually(async () => expect(await pendingDailyNewTarget(learner.space)).toBeUndefined())
  const first = await startSession(learner)
  expect(first.words()).toHaveLength(1)
  const clipId = asUuid('clp_', first.selected().step.clip.clipId)!
  learners.control.withdrawClip(clipId)
  await powerSyncDatabase.execute('UPDATE local_clip_versions SET available = 0 WHERE id = ?', [
    clipId,
  ])
  first.session.dispose()
  await closeReplica()
  initialization.reset()
  getSessionQueryClient().clear()

  const second = await startSession(learner)
  expect(second.words()).toHaveLength(1)
  expect(second.selected().contentWithdrawn).toBe(false)
  expect(learner.requests(PAGES)).toBe(2)
})

it('moves to an extra batch and never continues it', async () => {
  const feed = await startSession(await learners.signIn())
  const before = feed.words()
  const extra = feed.session.startExtraNewBatch()
  expect(await feed.session.startExtraNewBatch()).toBe(false)
  expect(await extra).toBe(true)
  expect(feed.words().indexOf(feed.selected().step.target.targetId)).toBe(before.length)
  const { viewIndex } = feed.state()
  expect(feed.state()).toMatchObject({
    batchStartIndex: viewIndex,
    extraBatchIndex: 1,
    continuationStatus: 'empty',
  })

  // Pages that come or go before the batch don't move its beginning to another word.
  const { stepId, clip } = feed.selected().step
  feed.selectWord(1)
  await eventually(() => expect(feed.session.getClipGroups()[1]!.ids.length).toBeGreaterThan(1))
  const firstOfBatch = () => feed.state().pages[feed.state().batchStartIndex]?.step.stepId
  expect(firstOfBatch()).toBe(stepId)
  const earlier = feed.state().pages.find(({ step }) => step.clip.clipId !== clip.clipId)!
  feed.session.omitReportedClip(earlier.step.clip.clipId)
  expect(firstOfBatch()).toBe(stepId)
})

it('brings other words with each extra batch, though none of those before was watched', async () => {
  const feed = await startSession(await learners.signIn())
  for (const batch of [1, 2, 3]) {
    const before = feed.words().length
    expect(await feed.session.startExtraNewBatch(), `batch ${batch}`).toBe(true)
    expect(feed.words().length - before).toBe(5)
  }
  expect(new Set(feed.words()).size).toBe(feed.words().length)
})

it.each([
  { after: "the day's words", before: async () => {} },
  {
    after: 'an extra batch',
    before: async ({ session }: Feed) => void (await session.startExtraNewBatch()),
  },
])('brings more words when the goal is raised after $after', async ({ before }) => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  feed.selectWord(7)
  await reaches(feed, 'empty')
  await before(feed)
  const words = feed.words().length
  feed.selectWord(words - 1)
  learner.upload()
  await saveDailyNewTarget(learner.space, 20)
  await eventually(async () => {
    await feed.session.refreshPlan()
    expect(feed.words().length).toBeGreaterThan(words)
  })
  expect(new Set(feed.words()).size).toBe(feed.words().length)
})

it('brings more words when the goal is raised after all of the day were watched', async () => {
  const learner = await learners.signIn()
  learner.upload()
  await saveDailyNewTarget(learner.space, 2)
  await eventually(async () => expect(await pendingDailyNewTarget(learner.space)).toBeUndefined())
  const feed = await startSession(learner)
  for (const position of [0, 1]) {
    feed.selectWord(position)
    await eventually(() =>
      expect(feed.session.getClipGroups()[position]!.ids.length).toBeGreaterThan(1),
    )
    await feed.watch()
  }
  await reaches(feed, 'empty')
  feed.session.settleCurrentPage()
  await eventually(() => expect(learner.events()).toHaveLength(2))

  await saveDailyNewTarget(learner.space, 4)
  await eventually(async () => {
    await feed.session.refreshPlan()
    expect(feed.words()).toHaveLength(4)
  })
})

it('brings no more than an extra batch that fills the raised goal', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  feed.selectWord(7)
  await reaches(feed, 'empty')
  await feed.session.refreshPlan()
  const words = feed.words().length
  learner.upload()
  await saveDailyNewTarget(learner.space, words + 5)
  await eventually(async () => expect(await pendingDailyNewTarget(learner.space)).toBeUndefined())
  await feed.session.startExtraNewBatch()
  feed.selectWord(words + 4)
  await eventually(async () => {
    await feed.session.refreshPlan()
    expect(feed.state().daily?.target).toBe(words + 5)
  })
  await reaches(feed, 'empty')
  expect(feed.words()).toHaveLength(words + 5)
})

it("brings another word for one of the day's that the learner knows, and asks only once", async () => {
  const learner = await learners.signIn({ wordbooks: ['N5'] })
  const feed = await startSession(learner)
  feed.selectWord(7)
  await reaches(feed, 'empty')
  const words = feed.words().length
  feed.selectWord(words - 1)
  await feed.session.confirmMastery(feed.selected().step.stepId, async () => {})
  await ensureAccountData(true)
  await eventually(() => expect(feed.words()).toHaveLength(words + 1))
  expect(new Set(feed.words()).size).toBe(words + 1)
  const asked = learner.requests(PAGES)
  await feed.session.refreshPlan()
  feed.session.retryStreamEntries()
  await reaches(feed, 'empty')
  expect(learner.requests(PAGES)).toBe(asked)
})

it('asks again for words when the learner comes to the closing page meanwhile', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  feed.selectWord(7)
  await reaches(feed, 'empty')
  const asked = learner.requests(PAGES)
  feed.session.reportMasteryUploaded()
  feed.session.setMediaVisible(false)
  feed.session.setEndVisible(true)
  await eventually(() => expect(learner.requests(PAGES)).toBe(asked + 1))
})

it('asks for the same batch again after it has failed', async () => {
  const feed = await startSession(await learners.signIn())
  const before = feed.words().length
  learners.control.plan({ path: PAGES, status: 503 })
  expect(await feed.session.startExtraNewBatch()).toBe(false)
  feed.session.requestStreamEntries() // as it does every ten seconds
  expect(feed.state().continuationStatus).toBe('error')
  feed.session.retryStreamEntries()
  await reaches(feed, 'empty')
  expect(feed.state()).toMatchObject({ mode: 'extra_new', extraBatchIndex: 1 })
  expect(feed.words().indexOf(feed.selected().step.target.targetId)).toBe(before)
})

it('leaves a learner alone who has gone on in an extra batch before it was all there', async () => {
  const feed = await startSession(await learners.signIn())
  const before = feed.words().length
  feed.session.subscribe(() => {
    if (feed.words().length > before && feed.state().viewIndex === 0) feed.selectWord(before + 1)
  })
  await feed.session.startExtraNewBatch()
  expect(feed.words().indexOf(feed.selected().step.target.targetId)).toBe(before + 1)
})

it('is loading until another word has come for a marked one', async () => {
  const feed = await startSession(await learners.signIn())
  feed.selectWord(7)
  await reaches(feed, 'empty')
  const words = feed.words().length
  const marked = feed.session.confirmMastery(feed.selected().step.stepId, async () => {})
  const endedWith: number[] = []
  feed.session.subscribe(() => {
    if (feed.state().continuationStatus === 'empty') endedWith.push(feed.words().length)
  })
  expect(feed.state().continuationStatus).toBe('loading')
  await marked
  await ensureAccountData(true)
  await reaches(feed, 'empty')
  expect(new Set(endedWith)).toEqual(new Set([words + 1]))
})

it('waits for no such word without a connection', async () => {
  const feed = await startSession(await learners.signIn())
  feed.selectWord(7)
  await reaches(feed, 'empty')
  onlineManager.setOnline(false)
  void feed.session.confirmMastery(feed.selected().step.stepId, async () => {})
  expect(feed.state().continuationStatus).toBe('empty')
})

/** As another device of the learner would, past this one's queue. */
async function learnElsewhere({ space }: { space: string }, words: readonly ContentWord[]) {
  for (const { id, clipIds } of words) {
    const event = {
      eventId: crypto.randomUUID(),
      identityId: id,
      clipId: clipIds[0],
      resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
      reviewedAt: new Date().toISOString(),
    }
    await appApi.recordLearningEvent(asUuid('spc_', space)!, event)
  }
}

it('passes over the new words that the learner has met on another device since', async () => {
  const learner = await learners.signIn()
  const morning = await startSession(learner)
  const words = morning.words()
  morning.session.dispose()
  const met = words.slice(0, 5).map((id) => getWord(asUuid('tgt_', id)!)!)
  await learnElsewhere(learner, met)
  getSessionQueryClient().removeQueries({ queryKey: [PROGRESS_READS.feedState] }) // as after a restart

  const { promise: after, resolve: bringFurtherClips } = Promise.withResolvers<void>()
  learners.control.plan({ path: '*/feed/horizontal', after })
  const evening = await startSession(learner)
  markFirstFrame()
  await eventually(() => expect(evening.words()).toEqual([words[0], ...words.slice(5)]))
  bringFurtherClips()
  const { stepId } = evening.selected().step
  const clips = () => evening.state().pages.filter(({ step }) => step.stepId.startsWith(stepId))
  await eventually(() => expect(clips().length).toBeGreaterThan(1))
  expect(clips().filter(({ isNewWord }) => isNewWord)).toEqual([])

  await eventually(() => expect(getSessionQueryClient().isMutating()).toBe(0))
  evening.session.dispose()
  getSessionQueryClient().clear()
  expect((await startSession(learner)).words().slice(0, 3)).toEqual(words.slice(5))
})

it('opens at its end when the day was finished on another device a minute ago', async () => {
  const learner = await learners.signIn()
  await readFeedState(learner.space)
  await learnElsewhere(learner, loadContent().words.slice(0, 10))
  const feed = await startSession(learner)
  expect(feed.state()).toMatchObject({ pages: [], continuationStatus: 'empty' })
})
