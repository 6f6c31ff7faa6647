import { shiftDay, type LearningDay } from '@/learning/progress/learningDay'
import type { DayCounts } from './LearningGrowthPayload'

export const NO_COUNTS: DayCounts = {
  studyMs: 0,
  newWords: 0,
  reviewedWords: 0,
  completedLessons: 0,
}

const RECENT_DAYS = 30

/** Missing and negative counts add nothing. */
export function addCounts(counts: DayCounts, more: Partial<DayCounts>): DayCounts {
  const sum = (name: keyof DayCounts) => counts[name] + Math.max(0, more[name] ?? 0)
  return {
    studyMs: sum('studyMs'),
    newWords: sum('newWords'),
    reviewedWords: sum('reviewedWords'),
    completedLessons: sum('completedLessons'),
  }
}

/** The last thirty days, the earliest first and today last. */
export const recentDays = (today: LearningDay): LearningDay[] =>
  Array.from({ length: RECENT_DAYS }, (_, index) => shiftDay(today, index + 1 - RECENT_DAYS))
