/*
 * Checks the numbers of a day's plan against small lists of words and events, with the moment and
 * time zone fixed so that the expected days and due times hold whenever the tests run. Builders
 * place words and events at offsets in minutes from that moment, and `plan` hands them on with a
 * target of 10 unless a case sets another. The last table checks the two range rules on their own.
 */
import { expect, it } from 'vitest'
import { validDailyNewGoal, validDailyReviewCap } from './dailyGoals'
import { dailyPlan, type PlanEvent, type PlanItem } from './dailyPlan'

/**
 * This is 20:00 on 1 May in Shanghai, so five minutes earlier is the same day there, and 24 hours
 * earlier the day before.
 */
const NOW = '2024-05-01T12:00:00.000Z'
const minutesFromNow = (minutes: number) =>
  new Date(Date.parse(NOW) + minutes * 60_000).toISOString()

const plan = (items: PlanItem[], events: PlanEvent[] = [], target = 10) =>
  dailyPlan({ timeZone: 'Asia/Shanghai', items }, events, target, NOW)

const fresh = (identityId: string): PlanItem => ({ identityId, phase: 'new' })
const review = (identityId: string, minutes: number, dueQueue?: string): PlanItem => ({
  identityId,
  phase: 'review',
  dueAt: minutesFromNow(minutes),
  dueQueue,
})
/**
 * Introduces its word through `completedWatch` alone, as `reps` is 0. A case that turns the former
 * off has to set `reps` as well.
 */
const watched = (identityId: string, minutes = -5): PlanEvent => ({
  identityId,
  clipId: 'clp_1',
  reviewedAt: minutesFromNow(minutes),
  reps: 0,
  completedWatch: true,
})

it('counts words that nobody has met yet', () => {
  // `toEqual` compares the whole plan but passes over undefined fields. New words have no due
  // time, so no `nextReviewAt` is expected.
  expect(plan([fresh('a'), fresh('b'), fresh('c')])).toEqual({
    day: '2024-05-01',
    target: 10,
    newCount: 0,
    dueCount: 0,
    remainingNew: 10,
    playableNew: 3,
    unlearnedCount: 3,
    complete: false,
    allIntroduced: false,
    introducedIdentityIds: [],
  })
})

// Each `got` is worked out while the table is built, so a throw in one of them fails the whole
// file, not a single case.
it.each([
  {
    why: 'a word watched today is new and due until the server schedules it',
    got: plan([fresh('a'), fresh('b')], [watched('a')], 1),
    expected: { newCount: 1, dueCount: 1, remainingNew: 0, unlearnedCount: 1, complete: false },
  },
  {
    why: 'a word first met yesterday is not new today',
    got: plan([fresh('a')], [watched('a'), watched('a', -24 * 60)]),
    expected: { newCount: 0, dueCount: 1, allIntroduced: true },
  },
  {
    why: 'a clip left early introduces its word only with the first repetition',
    got: plan(
      [fresh('a'), fresh('b')],
      [
        { ...watched('a'), completedWatch: false, reps: 1 },
        { ...watched('b'), completedWatch: false, reps: 2 },
      ],
    ),
    expected: { newCount: 1, introducedIdentityIds: ['a'] },
  },
  {
    why: 'a word of the running session is due 20 minutes early',
    got: plan([review('a', 20, 'intraday_learning'), review('b', 21, 'intraday_learning')]),
    expected: { dueCount: 1, nextReviewAt: minutesFromNow(20) },
  },
  {
    why: 'any other word is due at its time',
    got: plan([review('a', 0), review('b', 15, 'review'), { identityId: 'c', phase: 'review' }]),
    expected: { dueCount: 1, nextReviewAt: minutesFromNow(15) },
  },
  {
    why: 'the last state of a word that is listed twice counts',
    got: plan([review('a', -1), fresh('b'), review('a', 30)]),
    expected: { dueCount: 0, unlearnedCount: 1, introducedIdentityIds: ['a'] },
  },
  {
    why: 'nothing wanted and nothing due is a finished day',
    got: plan([fresh('a')], [], 0),
    expected: { complete: true, allIntroduced: false },
  },
  {
    why: 'without any word there is nothing that was introduced',
    got: plan([]),
    expected: { allIntroduced: false },
  },
])('$why', ({ got, expected }) => {
  expect(got).toMatchObject(expected)
})

it.each([-1, 2.5, 2 ** 31, Number.NaN])('refuses a daily target of %d', (target) => {
  expect(() => plan([], [], target)).toThrow('Invalid daily new target.')
})

// The two rules part at null and 0: a goal may be 0 but not null, a cap null but not 0. The string
// '5' fails both, as nothing is converted.
it.each([
  { value: null, goal: false, cap: true },
  { value: 0, goal: true, cap: false },
  { value: 1, goal: true, cap: true },
  { value: 2 ** 31 - 1, goal: true, cap: true },
  { value: 2 ** 31, goal: false, cap: false },
  { value: '5', goal: false, cap: false },
])('$value: goal $goal, cap $cap', ({ value, goal, cap }) => {
  expect([validDailyNewGoal(value), validDailyReviewCap(value)]).toEqual([goal, cap])
})
