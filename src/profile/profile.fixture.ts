/*
 * Builds sample data for the profile page around one fixed day, so that it doesn't change with the
 * clock. Small builders make a streak, a week of study time, a growth snapshot, books and a
 * forecast. Two complete sets of props put them together, and the fuller one starts from the empty
 * one and overrides some of its fields.
 */
import {
  buildLearningGrowthSnapshot,
  type GrowthInput,
} from '@/learning/growth/buildLearningGrowthSnapshot'
import { shiftDay, weekFrom } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import type { StudyTimeSummary } from '@/learning/progress/studyTime'
import type { MyLearningProps } from './MyLearning'

/** A Wednesday. */
export const TODAY = '2026-09-09'
export const MINUTE = 60_000

const daysAgo = (days: number) => shiftDay(TODAY, -days)
const nothing = () => {}

/** A run of so many days that ends today, and a short one before it. */
export const sampleStreak = (current: number): StreakProjection => ({
  today: TODAY,
  days: [
    current + 3,
    current + 2,
    ...Array.from({ length: current }, (_, index) => current - 1 - index),
  ].map(daysAgo),
  current,
  longest: Math.max(current, 21),
})

/** Minutes from Sunday on. A third of them were spent in lessons. */
export function sampleStudyTime(minutes: readonly number[]): StudyTimeSummary {
  // Three days before the Wednesday is the Sunday, which makes days[3] today. Weekdays without a
  // number count as 0: [12, 0.5, 45, 23] gives 23 minutes today and none from Thursday on.
  const days = weekFrom(daysAgo(3)).map((day, weekday) => {
    const ms = (minutes[weekday] ?? 0) * MINUTE
    return { day, ms, courseMs: ms / 3, videoMs: (ms * 2) / 3 }
  })
  const weekMs = days.reduce((sum, { ms }) => sum + ms, 0)
  // The lifetime totals are multiples of the week and not sums of the days' shares. A week of 80.5
  // minutes gives 322 in lessons and 1207.5 in videos, 1529.5 together.
  const [courseMs, videoMs] = [weekMs * 4, weekMs * 15]
  return {
    today: TODAY,
    todayMs: days[3]!.ms,
    weekMs,
    days,
    courseMs,
    videoMs,
    totalMs: courseMs + videoMs,
    nextRefreshAt: 0,
  }
}

/**
 * The change is spread last, so a field given there replaces the empty one.
 */
export const emptyGrowth = (change: Partial<GrowthInput> = {}) =>
  buildLearningGrowthSnapshot({
    today: TODAY,
    memory: { mastered: 0, solid: 0, consolidating: 0, fresh: 0 },
    totalListeningMs: 0,
    completedLessons: 0,
    watchedClips: 0,
    activeDaysAll: [],
    dailyFacts: [],
    forecastByDay: {},
    books: [],
    nextRefreshAt: 0,
    ...change,
  })

/**
 * The title is also the id, so books in one list need different titles. The mastered words follow
 * from the total of 1000: 99.6 percent gives 996.
 */
export const sampleBook = (title: string, percent: number) => ({
  id: title,
  title,
  percent,
  mastered: percent * 10,
  learning: 0,
  total: 1000,
})

/**
 * The first count belongs to TODAY and each further one to the day after: [8, 3] gives 8 for
 * 2026-09-09 and 3 for 2026-09-10.
 */
export const forecastOf = (counts: readonly number[]) =>
  Object.fromEntries(counts.map((count, offset) => [shiftDay(TODAY, offset), count]))

/**
 * The seventy daily facts go back from today. The remainder by 11 scatters them between 0 and 10
 * in a way that repeats on every run: today gets 0, and yesterday 37 % 11 = 4 new words and 16
 * minutes.
 */
const fullGrowth = () =>
  emptyGrowth({
    memory: { mastered: 412, solid: 388, consolidating: 290, fresh: 144 },
    completedLessons: 38,
    lessons30d: 9,
    watchedClips: 2761,
    dailyFacts: Array.from({ length: 70 }, (_, ago) => ({
      day: daysAgo(ago),
      studyMs: ((ago * 37) % 11) * 4 * MINUTE,
      newWords: (ago * 37) % 11,
    })),
    forecastByDay: forecastOf([8, 3, 0, 12, 12, 1, 0]),
    books: [sampleBook('JLPT N5', 99.6), sampleBook('JLPT N4', 33.3)],
  })

export const newLearner = (): MyLearningProps => ({
  name: '',
  studyTime: sampleStudyTime([]),
  growth: emptyGrowth(),
  mastered: 0,
  streakCount: 0,
  streak: null,
  saved: [],
  onSettings: nothing,
  onStreak: nothing,
  onOpenClip: nothing,
  onStartLearning: nothing,
})

export const seasonedLearner = (): MyLearningProps => ({
  ...newLearner(),
  name: 'Aiko',
  studyTime: sampleStudyTime([12, 0.5, 45, 23]),
  growth: fullGrowth(),
  mastered: 412,
  masteredToday: 3,
  streakCount: 12,
  streak: sampleStreak(12),
})
