/*
 * Adds up study time, words, lessons and a met goal as points, and maps the sum to one of five
 * levels.
 */
import type { DayCounts } from './LearningGrowthPayload'

export type Intensity = 0 | 1 | 2 | 3 | 4

const POINTS = { newWord: 0.45, reviewedWord: 0.22, lesson: 3, goal: 1.5 }
const MINUTES_PER_POINT = 4

/** How strongly a day is coloured in the heat map. */
export function intensityForDay(day: DayCounts & { completedGoal?: boolean }): Intensity {
  const score =
    day.studyMs / 60_000 / MINUTES_PER_POINT +
    day.newWords * POINTS.newWord +
    day.reviewedWords * POINTS.reviewedWord +
    day.completedLessons * POINTS.lesson +
    (day.completedGoal ? POINTS.goal : 0)
  // Each border belongs to the level above it, except this one: a single lesson scores 3 and gets
  // 2.
  if (score <= 0.01) return 0
  if (score < 3) return 1
  if (score < 7) return 2
  return score < 13 ? 3 : 4
}
