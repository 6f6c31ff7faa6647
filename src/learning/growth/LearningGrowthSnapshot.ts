import type { LearningDay } from '@/learning/progress/learningDay'
import type { Intensity } from './intensityForDay'
import type { DayCounts, MemoryCounts } from './LearningGrowthPayload'

export type HeatmapDay = DayCounts & {
  day: LearningDay
  completedGoal: boolean
  intensity: Intensity
  future: boolean
}

export type TrendPoint = { day: LearningDay; totalWords: number; dailyNew: number }
export type ForecastDay = { day: LearningDay; dueCount: number; isToday: boolean }

export type GrowthBook = {
  id: string
  title: string
  mastered: number
  learning: number
  total: number
  /** The share that is mastered, from 0 to 100. */
  percent: number
}

export type LearningGrowthSnapshot = {
  today: LearningDay
  memory: MemoryCounts
  masteredToday: number
  totalTrackedWords: number
  totalListeningMs: number
  /** The oldest first, each from Sunday to Saturday. Today is in the last one. */
  heatmapWeeks: readonly (readonly HeatmapDay[])[]
  heatmapActiveDays: number
  heatmapTotalMs: number
  /** Thirty days, and today is the last. */
  vocabTrend: readonly TrendPoint[]
  vocabAdded30d: number
  /** Seven days, and today is the first. */
  forecast: readonly ForecastDay[]
  forecastTotal7d: number
  forecastPeakDay: ForecastDay | null
  completedLessons: number
  watchedClips: number
  activeDaysTotal: number
  activeDays30d: number
  lessons30d: number
  books: readonly GrowthBook[]
  nextRefreshAt: number
}
