import { randomUUID } from 'node:crypto'
import { beforeEach, describe, expect, it } from 'vitest'
import { projectStreak } from '../../../src/learning/progress/projectStreak.ts'
import { answerStep } from '../../../src/learning/recall/memoryTier.ts'
import { loadContent } from '../../content/loadContent.ts'
import { setUpLocalServices } from '../../testServices.ts'
import { DAY_MS, firstBook, newLearner, NOON } from '../learner.fixture.ts'

const server = setUpLocalServices()
let learner: Awaited<ReturnType<typeof newLearner>>
beforeEach(async () => {
  clock().set(NOON)
  learner = await newLearner(server)
})
const clock = () => server.services.control.clock
const [word, other] = firstBook().wordIds as [string, string]
const card = async () => (await learner.read('feed-state')).cards[0]
const studied = async (id = word) =>
  (await learner.read('study')).words.find((each: { id: string }) => each.id === id)
const recallable = async () => (await learner.feed('recall')).length

describe('a word', () => {
  it('climbs one rung of the memory ladder for each answer, and is asked only when due', async () => {
    await learner.watch(word)
    for (const tier of ['fresh', 'consolidating', 'solid']) {
      expect((await learner.read('growth')).memory).toMatchObject({ [tier]: 1 })
      expect(await recallable()).toBe(1)
      await learner.recall(word, true)
      expect(await recallable()).toBe(0)
      if (tier !== 'solid') clock().set((await card()).due_at)
    }
    expect(await learner.read('growth')).toMatchObject({
      memory: { mastered: 1 },
      masteredToday: 1,
    })
    expect(await studied()).toMatchObject({ status: 'mastered', automatic: true, manual: false })
    expect(await learner.read('feed-state')).toMatchObject({
      masteredIds: [],
      knownIdentityIds: [word],
    })
  })

  it('is asked until it is recalled, and then from the beginning of the next learning day', async () => {
    learner.put('learning_spaces', { id: learner.spaceId!, time_zone: 'Asia/Tokyo' })
    await learner.watch(word)
    await learner.recall(word, false)
    expect(await recallable()).toBe(1)
    await learner.recall(word, true)
    expect(await card()).toMatchObject({
      phase: 'review',
      revision: 3,
      due_at: '2026-03-02T19:00:00.000Z',
    })
  })

  it('is due again when the learner was told, known at once or missed before', async () => {
    await learner.watch(word)
    for (const { missed, days } of [
      { missed: false, days: 4 },
      { missed: true, days: 1 },
      { missed: false, days: 16 },
      { missed: true, days: 1 },
    ]) {
      if (missed) await learner.recall(word, false)
      const { phase, scheduled_days, reps, remaining_steps } = await card()
      const asked = { phase, scheduledDays: scheduled_days, reps, remainingSteps: remaining_steps }
      expect(answerStep(asked, 'passed').nextScheduledDays).toBe(days)
      await learner.recall(word, true)
      expect(await card()).toMatchObject({ scheduled_days: days })
      clock().set((await card()).due_at)
    }
  })

  it('climbs one rung for a question that two devices had, and for each by a clock that is behind', async () => {
    const behind = () => new Date(clock().now() - DAY_MS / 4).toISOString()
    await learner.watch(word)
    for (const days of [4, 16]) {
      const { revision: displayedRevision } = await card()
      await learner.recall(word, true, { displayedRevision, reviewedAt: behind() })
      expect(await card()).toMatchObject({ phase: 'review', scheduled_days: days })
      await learner.recall(word, true, { displayedRevision })
      expect(await card()).toMatchObject({ phase: 'review', scheduled_days: days })
      clock().set((await card()).due_at)
    }
  })

  it('climbs also for a question that was left open until the word was due again', async () => {
    await learner.watch(word)
    const { revision: displayedRevision } = await card()
    await learner.recall(word, true, { displayedRevision })
    clock().set((await card()).due_at)
    await learner.recall(word, true, { displayedRevision })
    expect(await card()).toMatchObject({ scheduled_days: 16 })
  })

  it('moves once for an event id, not by being watched again, and the same in whatever order events arrive', async () => {
    const [watched, answered] = [
      { reviewedAt: NOON },
      { eventId: randomUUID(), reviewedAt: '2026-03-02T13:00:00Z' },
    ]
    await learner.watch(word, watched)
    await learner.recall(word, true, answered)
    const expected = await card()
    await learner.recall(word, true, answered)
    await learner.watch(word, { reviewedAt: '2026-03-02T14:00:00Z' })
    expect(await card()).toEqual(expected)

    learner = await newLearner(server)
    await learner.recall(word, true, answered)
    await learner.watch(word, watched)
    expect(await card()).toEqual(expected)
  })

  it('that is put back is new again, unless that is undone first', async () => {
    await learner.watch(word)
    await learner.recall(word, true)
    clock().advance(DAY_MS)
    const claim = (override: string | null) =>
      learner.put('manual_mastery', {
        id: 'claim',
        identity_id: word,
        mastered: 0,
        progress_override: override,
      })
    claim('pending')
    expect(await studied()).toMatchObject({ status: 'pending', reviewDueAt: null })
    expect((await learner.feed('plan'))[0]).toMatchObject({ identityId: word, kind: 'new' })
    claim(null)
    expect(await card()).toMatchObject({ phase: 'review' })

    claim('pending')
    await learner.watch(word)
    expect(await card()).toMatchObject({ phase: 'learning', reps: 1, revision: 3 })
    expect(await studied()).toMatchObject({ status: 'learned', today: 'study' })
  })

  it('that is to be learned, or learned again, is among the next new ones', async () => {
    await learner.watch(word)
    for (const isLast of [false, false, true]) {
      await learner.recall(word, true)
      clock().set(isLast ? clock().now() + DAY_MS : (await card()).due_at)
    }
    expect(await studied()).toMatchObject({ status: 'mastered' })
    const inNoBook = loadContent().words.find(({ level, clipIds }) => !level && clipIds.length > 0)!
    const wanted = [firstBook().wordIds.at(-1)!, inNoBook.id, word]
    for (const identity_id of wanted) {
      learner.put('manual_mastery', { identity_id, mastered: 0, progress_override: 'learned' })
    }
    const next = (await learner.feed('plan')).slice(0, 3)
    expect(next.map(({ identityId }) => identityId).sort()).toEqual(wanted.sort())
    await learner.watch(word)
    expect(await card()).toMatchObject({ phase: 'learning', reps: 1 })
  })

  it.each([
    { ahead: 'a month', days: 30, due: NOON },
    { ahead: 'half a day', days: 0.5, due: '2026-03-03T00:00:00.000Z' },
  ])('that is watched by a clock $ahead ahead is asked from $due on', async ({ days, due }) => {
    await learner.watch(word, { reviewedAt: new Date(clock().now() + days * DAY_MS).toISOString() })
    expect(Math.abs(Date.parse((await card()).due_at) - Date.parse(due))).toBeLessThan(3_600_000)
  })

  it('moves on from a claim that was made while the clock was a day ahead', async () => {
    const updated_at = new Date(clock().now() + DAY_MS).toISOString()
    learner.put('manual_mastery', { identity_id: word, progress_override: 'pending', updated_at })
    expect(await studied()).toMatchObject({ status: 'pending' })
    await learner.watch(word)
    expect(await studied()).toMatchObject({ status: 'learned' })
  })
})

describe('the study snapshot', () => {
  it('lists the words of the books and the saved ones in order, or those of one book', async () => {
    const saved = loadContent().words.find(({ level }) => !level)!.id
    learner.put('vocabulary_saves', { identity_id: saved })
    learner.put('manual_mastery', { identity_id: other, mastered: 1 })
    const { words, books, masteredToday } = await learner.read('study?supportLanguage=zh-CN')
    const written: string[] = words.map((each: { word: string }) => each.word)
    expect(written).toEqual([...written].sort())
    expect(written).toHaveLength(firstBook().wordIds.length + 1)
    expect({ books, masteredToday }).toMatchObject({
      books: [{ title: firstBook().title['zh-CN'] }],
      masteredToday: 1,
    })
    expect(await studied(saved)).toMatchObject({ saved: true, bookIds: [], status: 'pending' })

    const id = randomUUID()
    learner.put('personal_wordbooks', { id, title: 'Mine' })
    learner.put('personal_wordbook_members', { wordbook_id: id, identity_id: other })
    expect(await learner.read(`study?bookId=${id}`)).toMatchObject({
      books: [{ id, personal: true, selected: false }],
      words: [{ id: other, bookIds: [id], status: 'mastered', manual: true }],
    })
  })
})

it.each(['study', 'growth', 'clip-saves'])(
  'sends %s again only after a change, and to its owner alone',
  async (view) => {
    const read = (etag = '', { token } = learner) =>
      server.call(`${learner.space}/${view}`, { token, headers: { 'if-none-match': etag } })
    const etag = (await read()).headers.get('etag')!
    clock().advance(60_000)
    expect((await read(etag)).status).toBe(304)
    await learner.watch(word)
    await learner.ask(`clips/${loadContent().clips[0]!.id}/save`, { saved: true })
    expect((await read(etag)).status).toBe(200)
    expect((await read('', await newLearner(server))).status).toBe(404)
  },
)

it('counts by the learning day, and keeps the day of a lesson that was repeated since', async () => {
  const complete = (completedAt: string, studyMs: number) =>
    server.call(`${learner.space}/courses/first/completion`, {
      method: 'PUT',
      token: learner.token,
      json: { attempt: { studyMs }, completedAt },
      headers: { 'idempotency-key': randomUUID() },
    })
  await complete(NOON, 5000)
  await complete('2026-02-28T12:00:00Z', 9000) // from a device that was offline
  await learner.send({
    reviewedAt: '2026-03-02T03:59:00Z',
    resolution: { action: 'record_listening', elapsedMs: 700 },
  })
  await learner.watch(word)
  await learner.recall(word, false)
  await learner.recall(word, true)

  expect((await learner.read('course-progress')).items).toEqual([
    { lessonId: 'first', attempt: { studyMs: 5000 }, completedAt: NOON, updatedAt: NOON },
  ])
  expect(await learner.read('growth')).toMatchObject({
    activeDaysAll: ['2026-02-28', '2026-03-01', '2026-03-02'],
    dailyFacts: [
      { studyMs: 0 },
      { studyMs: 700 },
      { studyMs: 5000, newWords: 1, reviewedWords: 1, completedLessons: 1 },
    ],
    listeningTotalMs: 5700,
    watchedClips: 1,
  })
  const state = await learner.read('feed-state')
  expect(state).toMatchObject({
    listening: [{ day: '2026-03-01', ms: 700 }],
    listeningTotalMs: 700,
  })
})

it('tells with each event what it has changed', async () => {
  learner.put('learning_spaces', { id: learner.spaceId!, daily_new_target: 1 })
  for (const send of [
    () => learner.watch(word),
    () => learner.recall(word, false),
    () => learner.recall(word, true),
  ]) {
    const { json } = await send()
    const { cards, streak } = await learner.read('feed-state')
    const [question = null] = await learner.feed('recall')
    expect(json).toMatchObject({ card: cards[0], streak: streak[0] })
    expect(json.question?.identityId).toBe(question?.identityId)
  }
  const listening = { action: 'record_listening', elapsedMs: 700 }
  await learner.send({ resolution: listening, reviewedAt: '2026-03-01T12:00:00Z' })
  const { json } = await learner.send({ resolution: listening })
  const state = await learner.read('feed-state')
  expect(json).toMatchObject({ listening: state.listening[1], listeningTotalMs: 1400 })
})

it('adds a day to the streak with the word that reaches its goal', async () => {
  const { dailyNewTarget } = await learner.read('feed-state')
  const [last, ...others] = loadContent().books[0]!.wordIds.slice(0, dailyNewTarget)
  for (const id of others) await learner.watch(id)
  expect((await learner.read('feed-state')).streak).toEqual([])
  await learner.watch(last!)
  expect((await learner.read('feed-state')).streak).toHaveLength(1)
})

describe('a streak after a move to another time zone', () => {
  const [newYork, tokyo] = ['America/New_York', 'Asia/Tokyo']
  const moveTo = (time_zone: string) =>
    learner.put('learning_spaces', { id: learner.spaceId!, time_zone, daily_new_target: 1 })
  const study = async (times: readonly string[]) => {
    for (const [index, reviewedAt] of times.entries()) {
      await learner.watch(firstBook().wordIds[index]!, { reviewedAt })
    }
  }
  const streak = async () => {
    const state = await learner.read('feed-state')
    return projectStreak(state.streak, state.timeZone, clock().now())
  }

  it.each([
    {
      why: 'two of them would fall on one',
      zones: [newYork, tokyo],
      times: ['2026-02-26T14:00:00Z', '2026-02-27T23:00:00Z', '2026-02-28T14:00:00Z'],
    },
    {
      why: 'evenings would fall on days that were missed',
      zones: [newYork, tokyo],
      times: ['2026-02-24T01:00:00Z', '2026-02-26T01:00:00Z', '2026-02-28T14:00:00Z'],
    },
    {
      why: 'mornings would fall on days that were missed',
      zones: [tokyo, newYork],
      times: ['2026-02-25T01:00:00Z', '2026-02-27T01:00:00Z'],
    },
    {
      why: 'the clocks there were changed at that time',
      zones: [tokyo, newYork],
      times: ['2025-03-08T08:30:00Z'],
    },
  ] as const)('has the same days, also where $why', async ({ zones, times }) => {
    moveTo(zones[0])
    await study(times)
    const { days } = await streak()
    expect(days).toHaveLength(times.length)
    moveTo(zones[1])
    expect((await streak()).days).toEqual(days)
  })

  it('goes on from the day on which the last words were met', async () => {
    moveTo(newYork)
    await study(['2026-02-28T01:00:00Z', '2026-03-01T01:00:00Z'])
    moveTo(tokyo)
    await learner.watch(firstBook().wordIds[2]!)
    expect(await streak()).toMatchObject({ current: 4 })
  })
})

it('counts a word that was only marked as known in the growth, as in the total', async () => {
  learner.put('manual_mastery', { identity_id: other, mastered: 1 })
  const added = async () => {
    const { memory, dailyFacts } = await learner.read('growth')
    return [memory, ...dailyFacts]
  }
  expect(await added()).toMatchObject([{ mastered: 1, fresh: 0 }, { newWords: 1 }])
  await learner.watch(word)
  expect(await added()).toMatchObject([{ mastered: 1, fresh: 1 }, { newWords: 2 }])
})

it('makes up a history on which all views agree, also one longer than the content', async () => {
  learner = await newLearner(server, { history: { words: 600, days: 30 } })
  const [state, growth, study] = await Promise.all(
    ['feed-state', 'growth', 'study'].map(learner.read),
  )
  const words: { status: string; reviewDueAt: string }[] = study.words
  const due = words.filter(({ reviewDueAt }) => reviewDueAt <= study.asOf)

  expect([state.cards.length, state.identities.length, words.length]).toEqual([600, 600, 600])
  expect([state.streak.length, growth.activeDaysAll.at(-1)]).toEqual([30, '2026-03-01'])
  expect(words.filter(({ status }) => status === 'mastered')).toHaveLength(growth.memory.mastered)
  expect(growth.memory.mastered).toBeGreaterThan(0)
  expect(due).toHaveLength(growth.forecastByDay[growth.today])
  expect(await recallable()).toBeGreaterThan(0)
})
