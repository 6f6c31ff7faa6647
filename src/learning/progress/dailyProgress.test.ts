/*
 * Follows learning events from the device's queue to the server and back, and checks that the
 * day's numbers stay right at every stage. Tests sign in a learner, save events with `meet`, and
 * read the numbers either while the events are still queued or after `upload`, once `sent` has
 * seen the queue run empty. `learners.control.plan` makes the server fail, wait or answer
 * differently, and has to be called before the request that it is meant for. Work that goes on in
 * the background is awaited with `eventually`.
 */
import { expect, it } from 'vitest'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { recordBookSelection } from '@/learning/study/commands/bookSelection'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { accountBackupRead } from '@/lib/actions/accountBackup'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { playedHaptics, simulateHaptics } from '@/platform/haptics/index.node'
import { captureHaptics } from '@/ui/haptics'
import {
  dailyStudyProgressRead,
  loadDailyPlan,
  loadDailyStudyProgress,
  loadStreak,
} from './dailyProgress'
import { readFeedState } from './feedState'
import { beginGoalFeedback, subscribeGoalFeedback, type GoalFeedbackReceipt } from './goalFeedback'
import { eventually, setUpLearners, type Learner } from './learner.fixture'
import {
  pendingLearningEvents,
  recordListening,
  saveLearningEvent,
  type LearningResolution,
} from './learningEvents'
import { loadLearningReplica } from './learningReplica'
import { pendingDailyNewTarget, saveDailyNewTarget, saveDailyReviewCap } from './studyPlanSync'

const learners = setUpLearners()
const WATCHED: LearningResolution = { action: 'advance_no_question', watchCompletion: 'ended' }

/**
 * Queues an event for the word at this place in the replica's list. Every call makes a new event
 * id, so meeting one word twice gives two events. The event is returned for tests that save it
 * again in another form.
 */
async function meet({ space }: Learner, word: number, resolution = WATCHED) {
  const { items } = (await loadLearningReplica(space))!
  const event = {
    eventId: crypto.randomUUID(),
    identityId: items[word]!.identityId,
    clipId: loadContent().clips[0]!.id,
    resolution,
    reviewedAt: new Date().toISOString(),
  }
  await saveLearningEvent(space, event)
  return event
}
/**
 * An empty queue means that the server has answered, not that it accepted: refused events leave
 * the queue too.
 */
const sent = ({ space }: Learner) =>
  eventually(async () => expect(await pendingLearningEvents(space)).toEqual([]))

it('counts and sends an event once, in whichever form its id is given again', async () => {
  const learner = await learners.signIn()
  const event = await meet(learner, 0)
  // The same UUID without hyphens and behind a prefix. It has to be recognised as the event that
  // is queued already, or the word would be sent twice.
  await saveLearningEvent(learner.space, {
    ...event,
    eventId: `rev_${event.eventId.replaceAll('-', '')}`,
  })
  expect(await pendingLearningEvents(learner.space)).toHaveLength(1)
  const replica = (await loadLearningReplica(learner.space))!
  expect(await loadDailyPlan(learner.space, replica)).toMatchObject({ newCount: 1 })

  learner.upload()
  await sent(learner)
  expect(learner.events()).toHaveLength(1)
  // Watching a clip to its end introduces a word but is no review, hence the 0.
  expect(await loadDailyStudyProgress(learner.space)).toMatchObject({ count: 1, reviewCount: 0 })
})

it('adds the day to the streak, and takes the word from the new ones, before any upload', async () => {
  const learner = await learners.signIn()
  const { space } = learner
  const { newWordsLeft } = await loadDailyStudyProgress(space)
  // With a target of 1, a single word reaches the day's goal. That is what lets `loadStreak` add
  // today by itself: 0 of 1 leaves the streak at 0, 1 of 1 makes it 1.
  await saveDailyNewTarget(space, 1)
  expect(await loadStreak(space)).toMatchObject({ current: 0 })
  await meet(learner, 0)
  expect(await loadStreak(space)).toMatchObject({ current: 1 })
  expect(await loadDailyStudyProgress(space)).toMatchObject({ newWordsLeft: newWordsLeft - 1 })
  // `upload` was never called, so the numbers above came from the queue alone.
  expect(learner.events()).toEqual([])
})

it('counts the new words of other books once these are chosen', async () => {
  const { userId, space, atEnd } = await learners.signIn()
  const read = dailyStudyProgressRead(userId, space)
  // The subscription keeps the read observed, so that its snapshot can follow the change of books
  // without another `get`.
  atEnd(read.subscribe(() => {}))
  await read.get()
  const { id, wordIds } = loadContent().books[1]!
  const at = new Date().toISOString()
  await recordBookSelection({ scopeId: asUuid('spc_', space), ids: [id], personal: [], at })
  await ensureAccountData(true)
  // The learner has neither met nor marked any word, so all the words of the newly chosen book are
  // left.
  await eventually(() =>
    expect(read.snapshot().data?.value).toMatchObject({ newWordsLeft: wordIds.length }),
  )
})

it('queues nothing for an id of another kind', async () => {
  const learner = await learners.signIn()
  // A new event id, so that the refusal is due to the clip's id and not to an event that is known
  // already.
  const event = { ...(await meet(learner, 0)), eventId: crypto.randomUUID() }
  const saving = saveLearningEvent(learner.space, { ...event, clipId: `wbk_${'a'.repeat(32)}` })
  await expect(saving).rejects.toThrow('Invalid learning action identity.')
  // The one that remains is the valid event saved by `meet`.
  expect(await pendingLearningEvents(learner.space)).toHaveLength(1)
})

it("doesn't take a confirmed word back while the feed state can't be had", async () => {
  const learner = await learners.signIn()
  await meet(learner, 0)
  // Enough failures to outlast repeated requests. Once the event has left the queue, only the
  // cached feed state can still count its word.
  learners.control.plan({ path: '*/feed-state', status: 503, times: 100 })
  learner.upload()
  await sent(learner)
  expect(await loadDailyStudyProgress(learner.space)).toMatchObject({ count: 1 })
})

it("doesn't take it back for a feed state that was on its way during the upload", async () => {
  const learner = await learners.signIn()
  await meet(learner, 0)
  // The state from before the upload, without the word. It serves as the late answer below.
  const before = await readFeedState(learner.space)
  const uploaded = Promise.withResolvers<void>()
  learners.control.plan({
    path: '*/feed-state',
    after: uploaded.promise,
    status: 200,
    json: before,
  })
  // Makes the cached copy stale; otherwise the next read would be served from the cache and no
  // request would be under way during the upload.
  await getSessionQueryClient().invalidateQueries()
  // Not awaited here: the request has to start before the upload, and its answer is held back
  // until `uploaded` resolves.
  const late = readFeedState(learner.space)
  learner.upload()
  await sent(learner)
  uploaded.resolve()
  // The answer itself knows nothing of the word, so it must have been added to the state on
  // arrival.
  expect((await late).introduced).toHaveLength(1)
})

it('asks once for a feed state that is overtaken by a whole queue of events', async () => {
  const learner = await learners.signIn()
  for (const word of [0, 1, 2, 3]) await meet(learner, word)
  // Without a cached copy, the next read has to ask the server.
  getSessionQueryClient().clear()
  const asked = learner.requests('/feed-state')
  // Holds the feed state back until the server has at least one event, so that events overtake the
  // request while it waits.
  const after = eventually(() => expect(learner.events()).not.toEqual([]))
  learners.control.plan({ path: '*/feed-state', after, times: 100 })
  learner.upload()
  expect((await readFeedState(learner.space)).cards.length).toBeGreaterThan(0)
  await sent(learner)
  expect((await readFeedState(learner.space)).cards).toHaveLength(4)
  // One request for four events: the cards must be complete without asking again after each of
  // them.
  expect(learner.requests('/feed-state')).toBe(asked + 1)
})

it("asks for it again after an event whose answer doesn't tell what has changed", async () => {
  const learner = await learners.signIn()
  await meet(learner, 0)
  // Such an answer carries no card, so the card expected below can only come from a new feed
  // state.
  learners.control.plan({ path: '*/learning-events', body: () => '{"status":"recorded"}' })
  learner.upload()
  await sent(learner)
  expect((await readFeedState(learner.space)).cards).toHaveLength(1)
})

it('no longer counts an event that the server refused, and sends the next', async () => {
  const learner = await learners.signIn()
  await meet(learner, 0)
  await meet(learner, 1)
  // The plan serves one request: the first event is refused, the second is accepted. That leaves
  // one event at the server and a count of 1.
  learners.control.plan({ path: '*/learning-events', status: 422 })
  learner.upload()
  await sent(learner)
  expect(learner.events()).toHaveLength(1)
  expect(await loadDailyStudyProgress(learner.space)).toMatchObject({ count: 1 })
})

it('reports a refused review among the changes that failed, until the word is met again', async () => {
  const learner = await learners.signIn()
  const backup = accountBackupRead()
  learner.atEnd(backup.subscribe(() => {}))
  const reported = (pending: number) =>
    eventually(() => expect(backup.snapshot().data?.value).toMatchObject({ pending }))
  // Waits for the first value, so that the later 1 is seen as a change.
  await reported(0)
  learners.control.plan({ path: '*/learning-events', status: 422 })
  learner.upload()
  await meet(learner, 0)
  await reported(1)
  // The refusal was planned for one request only. This event on the same word goes through, which
  // settles the failure reported before.
  await meet(learner, 0)
  await reported(0)
})

it('counts an answer on a new word as its introduction too, and listening as neither', async () => {
  const learner = await learners.signIn()
  const answer = { taskId: '', assessmentKey: '', displayedRevision: 0 }
  // Two answers on one word: together they give one introduction and one reviewed word, so both
  // numbers are 1 and not 2.
  await meet(learner, 0, { action: 'recall_meaning', ...answer, recalled: false })
  await meet(learner, 0, { action: 'recall_meaning', ...answer, recalled: true })
  recordListening.emit({
    spaceId: learner.space,
    elapsedMs: 60_000,
    recordedAt: new Date().toISOString(),
  })
  // `emit` returns nothing to wait for. Three queued events show that the listening has been saved
  // before the numbers are read, so its absence from them means something.
  await eventually(async () => expect(await pendingLearningEvents(learner.space)).toHaveLength(3))
  expect(await loadDailyStudyProgress(learner.space)).toMatchObject({ count: 1, reviewCount: 1 })
})

it('shows changes of the plan at once, and brings the last of them to the server', async () => {
  const learner = await learners.signIn()
  const { space } = learner
  const read = dailyStudyProgressRead(learner.userId, space)
  learner.atEnd(read.subscribe(() => {}))
  expect(await read.get()).toMatchObject({ target: 10, reviewCap: 20 })
  // The changes are made in quick succession. The later target has to win, on the screen as well
  // as at the server.
  await saveDailyNewTarget(space, 5)
  await saveDailyNewTarget(space, 7)
  await saveDailyReviewCap(space, null)
  await eventually(() =>
    expect(read.snapshot().data?.value).toMatchObject({ target: 7, reviewCap: null }),
  )

  learner.upload()
  await eventually(async () => {
    expect(await pendingDailyNewTarget(space)).toBeUndefined()
    // Drops the copy that already shows the local changes, so that the values compared are those
    // the server gives.
    getSessionQueryClient().removeQueries({ queryKey: ['account-feed-state'] })
    expect(await readFeedState(space)).toMatchObject({ dailyNewTarget: 7, dailyReviewCap: null })
  })
  expect(learner.requests('/v1/state/transactions')).toBe(3)
})

// 0 is a valid goal but not a valid cap, which is why it appears with `saveDailyReviewCap` only.
it.each([
  { save: saveDailyNewTarget, value: -1, code: 'invalid-daily-target' },
  { save: saveDailyNewTarget, value: 2.5, code: 'invalid-daily-target' },
  { save: saveDailyReviewCap, value: 0, code: 'invalid-review-cap' },
])('refuses $value as $code', async ({ save, value, code }) => {
  await expect(save('', value)).rejects.toMatchObject({ fault: { code } })
})

it("celebrates the day's goal once, also when it is raised and reached again", async () => {
  const learner = await learners.signIn()
  const receipts: GoalFeedbackReceipt[] = []
  learner.atEnd(subscribeGoalFeedback((receipt) => receipts.push(receipt)))
  simulateHaptics({})
  // The order matters: the count is noted before the word is met, and compared once its event is
  // queued.
  const review = async (word: number) => {
    const finish = await beginGoalFeedback(learner.userId, learner.space, captureHaptics())
    await meet(learner, word)
    await finish()
  }
  await saveDailyNewTarget(learner.space, 2)
  await review(0)
  await review(0)
  await review(1)
  await saveDailyNewTarget(learner.space, 3)
  await review(2)
  // The counts run 0 to 1, 1 to 1, 1 to 2 and 2 to 3. The second leaves no receipt, as the word
  // was known. The last reaches the raised target of 3, but the day's goal was celebrated at 2, so
  // it is told as an advance.
  expect(receipts.map(({ kind, previousCount }) => [kind, previousCount])).toEqual([
    ['advance', 0],
    ['goal', 1],
    ['advance', 2],
  ])
  // No third entry: a goal that is reached again gives no haptic feedback.
  expect(playedHaptics).toEqual(['SEGMENT_TICK', 'CONFIRM'])
})

it('keeps its words through a report of listening, and takes them anew after a review', async () => {
  const learner = await learners.signIn()
  const before = await loadLearningReplica(learner.space)
  learner.upload()
  const recordedAt = new Date().toISOString()
  recordListening.emit({ spaceId: learner.space, elapsedMs: 5000, recordedAt })
  // Waits until the report has come back in the feed state. Checked earlier, the replica would be
  // unchanged simply because nothing had happened yet.
  await eventually(async () =>
    expect((await readFeedState(learner.space)).listeningTotalMs).toBe(5000),
  )
  // `toBe` asks for the very same object, not an equal one: listening changes no word, so the
  // replica must not be built anew.
  expect(await loadLearningReplica(learner.space)).toBe(before)

  await meet(learner, 0)
  await eventually(async () =>
    expect((await loadLearningReplica(learner.space))!.items[0]!.reps).toBe(1),
  )
})
