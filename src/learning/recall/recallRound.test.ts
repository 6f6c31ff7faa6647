import { afterEach, expect, it, vi } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { loadDailyStudyProgress } from '@/learning/progress/dailyProgress'
import { readFeedState } from '@/learning/progress/feedState'
import {
  pendingLearningEvents,
  recordListening,
  saveLearningEvent,
} from '@/learning/progress/learningEvents'
import { loadLearningReplica } from '@/learning/progress/learningReplica'
import { saveDailyNewTarget } from '@/learning/progress/studyPlanSync'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { markFirstFrame } from '@/lib/startup/startupMilestones'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { WorkOwner } from '@/lib/work/workScheduler'
import { prepareRecallSession } from './prepareRecallSession'
import { recordRecallAnswer } from './recallAnswers'
import { decodeRecallCheckpoint, snapshotRecallCheckpoint } from './recallCheckpoint'
import {
  clearRecallCheckpoint,
  readRecallCheckpoint,
  saveRecallCheckpoint,
} from './recallCheckpointStore'
import { projectRecallTranscript } from './recallCues'
import { invitationEligible, recallEntryQuery } from './recallEntry'
import { recallMaterialQuery } from './recallItem'
import { hurryRecallPool, recallPool, recallPoolAhead } from './recallPool'
import { recallRoundResults } from './recallRoundResults'
import { changeRecall, recallOutcomes, type RecallSession } from './recallSession'

const learners = setUpLearners()
const { signal } = new AbortController()
const at = new Date().toISOString()
afterEach(() => void vi.useRealTimers())

async function beginRound(limit: number | null) {
  const learner = await learners.signIn({ history: { words: 14, days: 1 } })
  return { learner, session: await prepareRecallSession(learner.space, signal, limit) }
}
function answer(session: RecallSession, recalled: boolean | null): RecallSession {
  const claimed = recalled === null ? session : changeRecall(session, { kind: 'draft', recalled })
  const answered = changeRecall(claimed, { kind: 'answer', recalled, at, requeueTaskId: 'again' })
  return changeRecall(answered, { kind: 'next' })
}
const wordsOf = ({ items }: RecallSession) => items.map(({ task }) => task.identityId)

it('asks a failed word again at the end, where passing it no longer helps', async () => {
  const { session } = await beginRound(2)
  const refused = [
    { kind: 'next' },
    { kind: 'view', index: 1 },
    { kind: 'answer', recalled: true, at },
  ] as const
  for (const action of refused) expect(changeRecall(session, action)).toBe(session)

  const [first, second] = wordsOf(session)
  const halfway = answer(answer(session, false), null)
  expect(wordsOf(halfway)).toEqual([first, second, first])
  expect(halfway.items[2]!.card.identity.revision).toBe(
    session.items[0]!.card.identity.revision + 1,
  )
  expect(snapshotRecallCheckpoint(halfway, 2, at)?.remaining).toEqual([
    { identityId: first, requeued: true },
  ])
  const done = answer(halfway, true)
  expect([...recallOutcomes(done).values()]).toEqual(['failed', 'skipped'])
  expect([snapshotRecallCheckpoint(done, 2, at), snapshotRecallCheckpoint(session, 2, at)]).toEqual(
    [null, null],
  )
})

it('goes on after a restart with the same questions, and knows the answers that wait', async () => {
  const { learner, session } = await beginRound(4)
  const { space } = learner
  const answers = [false, null, true]
  for (const [index, recalled] of answers.entries()) {
    await recordRecallAnswer(space, session.items[index]!, { recalled, at }, crypto.randomUUID())
  }
  // The third answer was queued, and the application ended before its checkpoint.
  await saveRecallCheckpoint(space, answer(answer(session, false), null), 4)
  getSessionQueryClient().clear()

  const resumed = await prepareRecallSession(space, signal, 1)
  const [failed, , , open] = session.items
  expect(resumed.id).toBe(session.id)
  expect(resumed.items.map(({ task }) => task.id)).toEqual([open!.task.id, failed!.task.id])
  expect(resumed.items[1]!.card.identity.revision).toBe(failed!.card.identity.revision + 1)
  expect(resumed.priorOutcomes?.map(({ outcome }) => outcome)).toEqual([
    'failed',
    'skipped',
    'passed',
  ])
  const results = recallRoundResults(answer(answer(resumed, true), true))
  expect(results.map(({ stepOutcome }) => stepOutcome.kind)).toEqual(['relearn', 'level_up'])

  learner.upload()
  await eventually(async () => expect(await pendingLearningEvents(space)).toEqual([]))
  expect(
    learner
      .events()
      .slice(-2)
      .map(({ fact }) => fact)
      .sort(),
  ).toEqual(['recall_fail', 'recall_pass'])
})

it('leaves out a word whose answer is confirmed while the pool is being gathered', async () => {
  const { learner, session } = await beginRound(1)
  const item = session.items[0]!
  await recordRecallAnswer(learner.space, item, { recalled: true, at }, crypto.randomUUID())
  getSessionQueryClient().clear()

  const uploaded = Promise.withResolvers<void>()
  let pages = 0
  learner.atEnd(
    learners.control.plan(({ path }) => {
      if (!path.endsWith('/pages') || ++pages !== 2) return undefined
      learner.upload()
      return { after: uploaded.promise }
    }),
  )
  const gathering = recallPool(learner.space)
  await eventually(async () => expect(await pendingLearningEvents(learner.space)).toEqual([]))
  uploaded.resolve()
  expect(Object.keys((await gathering).cards)).not.toContain(item.task.identityId)
})

it('learns from the answers to its events what has changed, and fetches nothing again', async () => {
  const { learner, session } = await beginRound(null)
  const { space } = learner
  const known = async () => {
    const { cards, introduced, streak, listening, listeningTotalMs } = await readFeedState(space)
    const introducedIds = new Set(introduced.map(({ identity_id }) => identity_id))
    const { candidates } = await recallPool(space)
    return {
      cards: Object.fromEntries(cards.map((card) => [card.identity_id, card])),
      introducedIds,
      streak,
      listening,
      listeningTotalMs,
      asked: new Set(candidates.map(({ identityId, revision }) => `${identityId} ${revision}`)),
    }
  }
  const before = await known()
  const countRequests = () => [learner.requests('/feed-state'), learner.requests('/pages')]
  const requests = countRequests()

  const [missed, passed] = session.items
  await recordRecallAnswer(space, missed!, { recalled: false, at }, crypto.randomUUID())
  await recordRecallAnswer(space, passed!, { recalled: true, at }, crypto.randomUUID())
  const { items } = (await loadLearningReplica(space))!
  await saveLearningEvent(space, {
    eventId: crypto.randomUUID(),
    identityId: items.find(({ phase }) => phase === 'new')!.identityId,
    clipId: missed!.card.clip.clipId,
    resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
    reviewedAt: at,
  })
  recordListening.emit({ spaceId: space, elapsedMs: 5000, recordedAt: at })
  await eventually(async () => expect(await pendingLearningEvents(space)).toHaveLength(4))
  learner.upload()
  await eventually(async () => expect(await pendingLearningEvents(space)).toEqual([]))

  const after = await known()
  expect(countRequests()).toEqual(requests)
  expect(after.asked.size).toBe(before.asked.size) // one is known, and one is new
  getSessionQueryClient().clear()
  expect(after).toEqual(await known())
})

it("begins anew, and forgets the checkpoint, when that is another day's", async () => {
  const { learner, session } = await beginRound(3)
  await saveRecallCheckpoint(learner.space, { ...answer(session, null), day: '2020-01-01' }, 3)
  const fresh = await prepareRecallSession(learner.space, signal, null)
  expect(fresh.id).not.toBe(session.id)
  expect(fresh.items.length).toBeGreaterThan(8)
  await eventually(async () => expect(await readRecallCheckpoint(learner.space)).toBeNull())
})

it('forgets a round that is left right after an answer', async () => {
  const { learner, session } = await beginRound(4)
  const saved = saveRecallCheckpoint(learner.space, answer(session, true), 4)
  await clearRecallCheckpoint(learner.space)
  await saved
  expect(await readRecallCheckpoint(learner.space)).toBeNull()
})

it('gathers the words at once when a learner waits for them, before everything else', async () => {
  const learner = await learners.signIn({ history: { words: 2, days: 1 } })
  const others = new WorkOwner()
  const busy = Promise.withResolvers<void>()
  others.defer('busy', () => busy.promise)
  const ahead = recallPoolAhead(learner.space)
  await eventually(() => expect(learner.requests('/feed-state')).toBe(1))
  const entry = getSessionQueryClient().fetchQuery(recallEntryQuery(learner.userId, learner.space))
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(learner.requests('/pages')).toBe(0)

  const stopHurry = hurryRecallPool()
  expect((await entry).available).toBe((await ahead).candidates.length)
  stopHurry()
  busy.resolve()
})

it('knows the words before their clips can be stored', async () => {
  const { space } = await learners.signIn({ history: { words: 2, days: 1 } })
  await readFeedState(space)
  const busy = Promise.withResolvers<void>()
  const otherWork = powerSyncDatabase.writeTransaction(() => busy.promise)
  expect((await recallPool(space)).candidates).toHaveLength(2)
  busy.resolve()
  await otherWork
})

it("doesn't offer a word whose right answer waits for its upload", async () => {
  const { learner, session } = await beginRound(null)
  await saveDailyNewTarget(learner.space, 0)
  await recordRecallAnswer(
    learner.space,
    session.items[0]!,
    { recalled: true, at },
    crypto.randomUUID(),
  )
  const missed = session.items[1]!
  await recordRecallAnswer(learner.space, missed, { recalled: false, at }, crypto.randomUUID())
  markFirstFrame()
  const entry = await getSessionQueryClient().fetchQuery(
    recallEntryQuery(learner.userId, learner.space),
  )
  expect(entry).toMatchObject({
    available: session.items.length - 1,
    missedTodayIds: [asUuid('idn_', missed.task.identityId)],
    invite: false,
  })
})

it('asks for the words of a new day, however new the list of the old one is', async () => {
  const { space } = await learners.signIn({ history: { words: 14, days: 7 } })
  const { cards } = await readFeedState(space)
  const dueLater = cards.map(({ due_at }) => Date.parse(due_at!)).filter((due) => due > Date.now())
  const dawn = Math.min(...dueLater)
  const countAt = async (now: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now })
    return (await recallPool(space)).candidates.length
  }
  const before = await countAt(dawn - 30_000)
  expect(await countAt(dawn + 61_000)).toBeGreaterThan(before)
})

it('leaves out words that are marked as known, and asks the server only when a mark is taken back', async () => {
  const { learner, session } = await beginRound(null)
  const { space, userId } = learner
  markFirstFrame()
  const left = async () => {
    const entry = await getSessionQueryClient().fetchQuery(recallEntryQuery(userId, space))
    const { newWordsLeft } = await loadDailyStudyProgress(space)
    return [entry.available, newWordsLeft]
  }
  const [due, unmet] = await left()
  const requests = learner.requests('/feed-state')
  const { items } = (await loadLearningReplica(space))!
  const words = [wordsOf(session)[0]!, items.find(({ phase }) => phase === 'new')!.identityId]

  for (const word of words) await setManualMastery(space, word, true)
  expect(await left()).toEqual([due! - 1, unmet! - 1])
  await ensureAccountData(true)
  expect(await left()).toEqual([due! - 1, unmet! - 1])
  expect(learner.requests('/feed-state')).toBe(requests)

  for (const word of words) await setManualMastery(space, word, false)
  await ensureAccountData(true)
  expect(await left()).toEqual([due, unmet])
  expect(learner.requests('/feed-state')).toBe(requests + 1)
})

it('invites once on the day on which the goal is reached', () => {
  const progress = { count: 10, target: 10, day: '2024-05-02' }
  expect(['2024-05-01', '2024-05-02'].map((day) => invitationEligible(progress, day))).toEqual([
    true,
    false,
  ])
})

it('stops gathering when a cursor comes again', async () => {
  const learner = await learners.signIn()
  const json = { items: [], nextCursor: 'same', hasMore: true, supportLanguage: 'en' }
  learners.control.plan({ path: '*/pages', status: 200, json, times: 10 })
  expect((await recallPool(learner.space)).candidates).toEqual([])
  expect(learner.requests('/pages')).toBe(2)
})

it('goes on with a question after a change of language, unless its sentence has changed', async () => {
  const { learner, session } = await beginRound(1)
  const { task, card } = session.items[0]!
  const inChinese = { ...task, supportLanguage: 'zh-CN', contentProjectionDigest: '0'.repeat(64) }
  const matches = (asked: typeof task) =>
    recallMaterialQuery(learner.space, { task: asked, card }).queryFn({ signal })
  expect(await matches(inChinese)).toBe(true)
  expect(await matches({ ...inChinese, sentence: 'また明日。' })).toBe(false)
})

it("notices that a question's clip has changed, and can show it without any reading", async () => {
  const { learner, session } = await beginRound(1)
  const item = session.items[0]!
  const matches = () => recallMaterialQuery(learner.space, item).queryFn({ signal })
  await powerSyncDatabase.execute('DELETE FROM cache_space_clip_materials')
  expect(await matches()).toBe(true) // it was only pushed out of the cache
  await powerSyncDatabase.execute(
    `UPDATE cache_space_clip_materials SET material = json_set(material, '$.contentProjectionDigest', ?)`,
    ['0'.repeat(64)],
  )
  expect(await matches()).toBe(false)

  const textOf = (showRuby: boolean) =>
    JSON.stringify(
      projectRecallTranscript(item.card.clip.material.transcript, { showRuby }),
      (key, value) => (key === 'explanations' ? undefined : value),
    )
  expect([true, false].map((showRuby) => /"(reading|ruby)"/.test(textOf(showRuby)))).toEqual([
    true,
    false,
  ])
})

it.each([
  [{ version: 2 }, 'Invalid recall checkpoint.'],
  [{ limit: 0 }, 'Invalid recall checkpoint.'],
  [{ remaining: [] }, 'Invalid recall checkpoint.'],
  [{ remaining: [{ identityId: 'a', requeued: 1 }] }, 'Invalid recall checkpoint item.'],
  [
    { priorOutcomes: [{ identityId: 'a', outcome: 'maybe' }] },
    'Invalid recall checkpoint outcome.',
  ],
])('refuses a checkpoint with %j', (damage, message) => {
  const stored = {
    version: 1,
    sessionId: 's',
    day: '2024-05-01',
    savedAt: at,
    limit: null,
    priorOutcomes: [],
    remaining: [{ identityId: 'a' }],
  }
  expect(decodeRecallCheckpoint(stored)).toEqual(stored)
  expect(() => decodeRecallCheckpoint({ ...stored, ...damage })).toThrow(message)
})
