/*
 * Derives the day's numbers from the task: what is done, what is left and what the review cap puts
 * off. It also finds the neighbouring values for the two steppers. Everything here is a plain
 * calculation without state.
 */
import type { FeedTaskCapsuleProps } from '../FeedTaskCapsule'
import { DEFAULT_GOAL } from './taskProgress'

export const DAILY_GOAL_STEPS = [5, 10, 15, 20, 30, 50] as const
/** Null is no limit. */
export const REVIEW_CAP_STEPS = [10, 20, 30, 50, null] as const

/** Where a stepper's buttons lead. One that can't step has no value. */
export type Steps<Value> = { lower: Value | undefined; higher: Value | undefined }

export type DayPlan = ReturnType<typeof dayPlan>

export function dayPlan(task: FeedTaskCapsuleProps) {
  // Undefined takes the default, but null stays null and is reported below as not known.
  const { learnDone = 0, dailyGoal = DEFAULT_GOAL } = task
  const { reviewDone = 0, reviewDueTotal = 6, reviewCap = 20 } = task
  const learned = learnDone ?? 0
  // Only `learn.goal` is corrected for a goal of 0 or less. The `dailyGoal` in the result stays as
  // given.
  const goal = dailyGoal > 0 ? dailyGoal : DEFAULT_GOAL
  const due = Math.max(0, reviewDueTotal ?? 0)
  const capped = Math.min(due, reviewCap ?? Infinity)
  const left = Math.max(0, capped - reviewDone)
  // With 50 due, a cap of 20 and 5 done, 15 are left and 30 deferred. After 25 done, beyond the
  // cap, none are left and 25 are deferred. New words are limited by supply as well: a goal of 20
  // with 8 learned and 5 in stock leaves 5.
  return {
    dailyGoal,
    reviewCap,
    learn: {
      known: learnDone !== null,
      done: learned,
      goal,
      left: Math.max(0, Math.min(goal - learned, task.newWordsLeft ?? Infinity)),
    },
    review: {
      status: reviewDueTotal === null ? 'unknown' : reviewStatus({ due, left, done: reviewDone }),
      done: reviewDone,
      due,
      capped,
      left,
      /** Due, but beyond the cap. */
      deferred: Math.max(0, due - Math.max(capped, reviewDone)),
    },
  } as const
}

/**
 * Nothing due but 3 done counts as 'cleared', since work was finished today.
 */
function reviewStatus({ due, left, done }: { due: number; left: number; done: number }) {
  if (due === 0 && done === 0) return 'none due'
  return left === 0 ? 'cleared' : 'waiting'
}

/** The nearest step on each side. */
export const dailyGoalSteps = (goal: number): Steps<number> => ({
  lower: DAILY_GOAL_STEPS.findLast((step) => step < goal),
  higher: DAILY_GOAL_STEPS.find((step) => step > goal),
})

/** A cap between two steps counts as the higher one. */
export function reviewCapSteps(cap: number | null): Steps<number | null> {
  // No limit compares as infinity, so the closing null matches any cap and the search can't fail.
  // A cap of 80 lands there, with 50 below and nothing above. Reading past either end gives
  // undefined, which disables that button.
  const position = REVIEW_CAP_STEPS.findIndex((step) => (step ?? Infinity) >= (cap ?? Infinity))
  return { lower: REVIEW_CAP_STEPS[position - 1], higher: REVIEW_CAP_STEPS[position + 1] }
}
