import type { LearningDay } from '@/learning/progress/learningDay'

/** How many words stand on each rung of the memory ladder. */
export type MemoryCounts = { mastered: number; solid: number; consolidating: number; fresh: number }

export type DayCounts = {
  studyMs: number
  newWords: number
  reviewedWords: number
  completedLessons: number
}

export type DailyFact = Partial<DayCounts> & { day: LearningDay }

/** The long view of a learning space, as the server counts it. */
export type LearningGrowthPayload = {
  today: LearningDay
  timeZone: string
  nextRefreshAt: string
  memory: MemoryCounts
  masteredToday?: number
  /** The total since the learner began, with the time spent in lessons. */
  listeningTotalMs: number
  completedLessons: number
  lessons30d?: number
  watchedClips: number
  activeDaysAll: readonly LearningDay[]
  dailyFacts: readonly DailyFact[]
  /** How many reviews fall due on each day. */
  forecastByDay: Readonly<Record<LearningDay, number>>
}
