/*
 * Checks the rules for changing an onboarding record against small made-up courses. The first test
 * derives entry levels from a course directory; the others use a fixed list of levels and call the
 * record functions directly, with no store or device behind them. Most are tables in which a row
 * pairs a starting record or set of answers with the outcome, and null or undefined stands for a
 * change that is refused.
 */
import { describe, expect, it } from 'vitest'
import type { CourseCatalog } from '@/course/model/courseRelease'
import { directoryOf, level, node, row } from '@/course/model/directory.fixture'
import { initialAnswers } from '@/lib/settings/onboardingRecord'
import type { OnboardingAnswers, OnboardingStep } from '@/lib/settings/onboardingRecord'
import { courseEntryLevels } from './courseEntryLevels'
import { entryLevels } from './entryLevels.fixture'
import {
  adjacentStep,
  asCompleted,
  cleanedAnswers,
  newOnboardingRecord,
  patchedAnswers,
  restoreOnboardingEntry,
  withNextStep,
} from './recordChanges'

/**
 * The level "soon" is offered but has no lesson, so it can be a learner's level and never their
 * start. The other two can be both.
 */
const levels = entryLevels('soon?', 'one', 'two')
const at = (step: OnboardingStep, answers: Partial<OnboardingAnswers> = {}) => ({
  ...newOnboardingRecord(),
  step,
  answers: { ...initialAnswers, ...answers },
})
const placed = (level: string, startingLevelId: string) => ({ level, startingLevelId })

it('offers the described levels, each with its first published lesson', () => {
  // The first session's lesson is missing from the published list below, so the level "words" has
  // to skip it and start at "second".
  const sessions = [{ lessonId: 'unpublished' }, { lessonId: 'second' }]
  const directory = directoryOf(
    { ...level('kana', [row('a')]), entryDescription: 'From nothing' },
    level('hidden', [node('second')]),
    { ...level('words', [node('stop', { sessions }), row('k')]), entryDescription: 'Some words' },
    { ...level('empty', []), entryDescription: 'Later' },
  )
  // The cast is enough because courseEntryLevels reads nothing but the ids of the lessons.
  const lessons = [{ id: row('a').id }, { id: 'second' }] as unknown as CourseCatalog['lessons']
  // The array has to match in length too, which proves that "hidden", the level without a
  // description, is left out although its lesson is published.
  expect(courseEntryLevels({ directory, lessons })).toMatchObject([
    { levelId: 'kana', alphabet: true, firstLessonId: row('a').id },
    { levelId: 'words', alphabet: false, firstLessonId: 'second' },
    { levelId: 'empty', alphabet: false, firstLessonId: null },
  ])
})

describe('a stored record, against the course of today', () => {
  // A lost level clears both the level and the start. A start without lessons clears the start
  // alone, so the learner keeps the level they named. A record before the choice keeps its step.
  it.each([
    {
      why: 'its level is gone',
      stored: at('plan-loaded', placed('gone', 'one')),
      now: at('level-start'),
    },
    {
      why: 'it went on without a level',
      stored: at('motivation', placed('', 'one')),
      now: at('level-start'),
    },
    {
      why: 'its level is gone before the choice',
      stored: at('launch', placed('gone', 'one')),
      now: at('launch'),
    },
    {
      why: 'its start has no lesson',
      stored: at('motivation', placed('soon', 'soon')),
      now: at('level-start', { level: 'soon' }),
    },
    {
      why: 'it is choosing such a start',
      stored: at('level-start', placed('one', 'soon')),
      now: at('level-start', { level: 'one' }),
    },
  ])('is repaired when $why', ({ stored, now }) => {
    expect(restoreOnboardingEntry(stored, levels)).toEqual(now)
  })

  it.each([
    { why: 'it is sound', stored: at('signup-wall', placed('soon', 'one')) },
    {
      why: 'it is completed',
      stored: { ...at('plan-loaded', placed('gone', 'gone')), completed: true },
    },
  ])('stays when $why', ({ stored }) => {
    // The very same object has to come back, not an equal one, so a caller can tell by identity
    // that nothing was repaired. The sound record has "soon" as its level and "one" as its start:
    // the two may differ.
    expect(restoreOnboardingEntry(stored, levels)).toBe(stored)
  })
})

// The pair for level-start shows that a non-empty start isn't enough: "soon" is filled in but has
// no lesson. Four minutes fall just below the least goal and five just reach it. The last step has
// no successor and stays where it is.
it.each([
  { from: at('course-picker'), to: undefined },
  { from: at('course-picker', { course: 'ja' }), to: 'level-start' },
  { from: at('level-start', placed('soon', 'soon')), to: undefined },
  { from: at('level-start', placed('soon', 'one')), to: 'motivation' },
  { from: at('motivation'), to: undefined },
  { from: at('daily-goal', { dailyMinutes: 4 }), to: undefined },
  { from: at('daily-goal', { dailyMinutes: 5 }), to: 'signup-wall' },
  { from: at('lesson-splash'), to: 'lesson-splash' },
])('goes from $from.step to $to', ({ from, to }) => {
  // A refused step gives null, which the optional chaining turns into undefined.
  expect(withNextStep(from, levels)?.step).toBe(to)
})

it('goes no further back than the launch', () => {
  expect(adjacentStep('launch', -1)).toBe('launch')
})

it('is completed only at a closing step, with a start that has a lesson, and keeps its step', () => {
  // The start is good here, so the refusal comes from the step alone; in the next line it is the
  // other way round.
  expect(asCompleted(at('launch', placed('one', 'one')), levels)).toBeNull()
  expect(asCompleted(at('plan-loaded', placed('soon', 'soon')), levels)).toBeNull()
  expect(asCompleted(at('plan-loaded', placed('one', 'one')), levels)).toMatchObject({
    completed: true,
    replayRequested: false,
    step: 'plan-loaded',
  })
})

// A new level brings its own start along, or an empty one if it has no lesson, unless the patch
// names a start. Naming the level already held leaves the start at "two". One bad field refuses
// the whole patch, as with the course "en" beside a good level.
it.each([
  { patch: { level: 'two' }, now: placed('two', 'two') },
  { patch: { level: 'soon' }, now: placed('soon', '') },
  { patch: placed('soon', 'two'), now: placed('soon', 'two') },
  { patch: { level: 'one', dailyMinutes: 5 }, now: { ...placed('one', 'two'), dailyMinutes: 5 } },
  { patch: { course: 'en', level: 'two' }, now: null },
  { patch: { level: 'gone' }, now: null },
  { patch: { startingLevelId: 'soon' }, now: null },
])('patches the answers with $patch', ({ patch, now }) => {
  const before = { ...initialAnswers, ...placed('one', 'two') }
  expect(patchedAnswers(before, patch, levels)).toEqual(now && { ...before, ...now })
})

// With nothing given, the first level that has lessons becomes both level and start, which passes
// over "soon". A level that is still offered is kept even when its start has to be replaced, and a
// level that is gone takes the value of the start.
it.each([
  {
    given: {},
    now: { course: 'ja', ...placed('one', 'one'), motivations: ['anime'], dailyMinutes: 10 },
  },
  { given: placed('soon', 'soon'), now: placed('soon', 'one') },
  { given: placed('gone', 'two'), now: placed('two', 'two') },
  { given: { dailyMinutes: 30 }, now: { dailyMinutes: 25 } },
  { given: { dailyMinutes: 2 }, now: { dailyMinutes: 5 } },
  {
    given: { dailyMinutes: 12.4, motivations: ['jlpt'] },
    now: { dailyMinutes: 12, motivations: ['jlpt'] },
  },
])('cleans the answers $given', ({ given, now }) => {
  expect(cleanedAnswers({ ...initialAnswers, ...given }, levels)).toMatchObject(now)
})
