/*
 * Pins down how answers turn into stored or displayed values: the place in the course, the
 * language of the texts, the minutes of a day and a date. The functions are called directly,
 * without any screen.
 */
import { expect, it } from 'vitest'
import { entryLevels } from '@/learning/onboarding/entryLevels.fixture'
import { formatStreakTargetDate, normalizeOnboardingLocale } from './copy'
import { magicDailyWordsToMinutes } from './magicAnswers'
import { resolveCourseEntryForMagicLevel } from './resolveCourseEntryForMagicLevel'

/**
 * An empty name stays empty instead of becoming a bare prefix, which the case without any course
 * relies on.
 */
const id = (name: string) => name && `mivelo-basic:${name}`

it.each([
  { answer: 'advanced', course: ['alphabet', 'beginner'], level: 'beginner', start: 'beginner' },
  { answer: 'advanced', course: ['basic', 'advanced?'], level: 'advanced', start: 'basic' },
  { answer: 'words', course: ['alphabet', 'basic'], level: 'alphabet', start: 'alphabet' },
  { answer: 'nothing', course: ['basic?', 'advanced'], level: 'basic', start: 'advanced' },
  { answer: 'words', course: ['alphabet?', 'beginner?'], level: 'beginner', start: 'beginner' },
  { answer: 'words', course: [], level: '', start: '' },
] as const)('places $answer at $level of $course, starting at $start', (given) => {
  const levels = entryLevels(...given.course.map(id))
  expect(resolveCourseEntryForMagicLevel(given.answer, levels)).toEqual({
    level: id(given.level),
    startingLevelId: id(given.start),
  })
})

it('speaks Chinese for every kind of Chinese, and English otherwise', () => {
  const tags = ['zh-CN', 'ZH-Hant', 'ja', '', undefined]
  expect(tags.map(normalizeOnboardingLocale)).toEqual(['zh', 'zh', 'en', 'en', 'en'])
})

// Zero still gives the smallest value, 5, while 16 and 40 both end at the upper limit of 20.
it('rounds a pace up to the minutes of a day', () => {
  expect([0, 5, 7, 15, 16, 40].map(magicDailyWordsToMinutes)).toEqual([5, 5, 10, 15, 20, 20])
})

it('names a local date in the next year', () => {
  // Months count from 0, so this is noon on 2 December, and 30 days later is 1 January. Noon
  // leaves room for a shift of the clock without changing the day.
  const now = new Date(2026, 11, 2, 12)
  expect(formatStreakTargetDate(30, 'zh', now)).toBe('1月1日')
  expect(formatStreakTargetDate(30, 'en', now)).toBe('Jan 1')
})
