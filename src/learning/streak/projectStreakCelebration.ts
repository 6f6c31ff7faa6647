import { shiftDay, type LearningDay } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'

export type StreakStage = 'first' | 'three' | 'week' | 'fortnight' | 'month' | 'daily'

export type StreakCelebration = {
  streak: StreakProjection
  /** A streak is counted in rounds of thirty days. The first round is 0, its first day 1. */
  round: number
  roundDay: number
  stage: StreakStage
  /** The length of the run to aim for next. */
  nextGoal: number | null
  /** Where the run's current seven days began. */
  weekStart: LearningDay
}

export const ROUND_DAYS = 30
/** Later, "a new habit begins" would be untrue. */
const ROUNDS_WITH_STAGES = 2

const MILESTONES: Record<number, { stage: StreakStage; next?: number }> = {
  1: { stage: 'first', next: 3 },
  3: { stage: 'three', next: 7 },
  7: { stage: 'week', next: 14 },
  14: { stage: 'fortnight', next: ROUND_DAYS },
  [ROUND_DAYS]: { stage: 'month' },
}

/** Null until today belongs to the run. */
export function projectStreakCelebration(
  streak: StreakProjection | null | undefined,
): StreakCelebration | null {
  if (!streak || streak.current < 1 || !streak.days.includes(streak.today)) return null
  const daysBefore = streak.current - 1
  const round = Math.floor(daysBefore / ROUND_DAYS)
  const roundDay = (daysBefore % ROUND_DAYS) + 1
  const milestone = MILESTONES[roundDay]
  return {
    streak,
    round,
    roundDay,
    stage: milestone && round < ROUNDS_WITH_STAGES ? milestone.stage : 'daily',
    nextGoal: milestone?.next ? round * ROUND_DAYS + milestone.next : null,
    weekStart: shiftDay(streak.today, -(daysBefore % 7)),
  }
}
