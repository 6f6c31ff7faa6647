import {
  knownLearningDay,
  learningDay,
  shiftDay,
  type Instant,
  type LearningDay,
} from './learningDay'

export type StreakProjection = {
  today: LearningDay
  /** The days on which the goal was reached, the earliest first. */
  days: readonly LearningDay[]
  current: number
  longest: number
}

export function projectStreak(
  instants: readonly string[],
  timeZone: string,
  now: Instant = Date.now(),
): StreakProjection {
  const today = learningDay(now, timeZone)
  const studied = new Set(instants.map((instant) => knownLearningDay(instant, timeZone)))
  const days = [...studied].filter((day) => day <= today).sort()

  let run = 0
  let longest = 0
  for (const day of days) {
    run = studied.has(shiftDay(day, -1)) ? run + 1 : 1
    longest = Math.max(longest, run)
  }
  // Today can still be added to the run, so missing it doesn't end it.
  const isRunning = studied.has(today) || studied.has(shiftDay(today, -1))
  return { today, days, current: isRunning ? run : 0, longest }
}
