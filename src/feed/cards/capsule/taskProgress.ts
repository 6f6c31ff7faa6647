/*
 * Turns the capsule's props into one count with a status, so that missing, zero and null numbers
 * are settled in a single place.
 */
import type { FeedTaskCapsuleProps } from '../FeedTaskCapsule'

export type TaskProgress = {
  /** What is being counted. */
  subject: 'lesson' | 'review' | 'learn'
  status: 'unknown' | 'under way' | 'out of words' | 'reached' | 'over'
  current: number
  /** Never below 1. */
  total: number
  remaining: number
}

export const DEFAULT_GOAL = 10

export function taskProgress(task: FeedTaskCapsuleProps): TaskProgress {
  const { total: given = DEFAULT_GOAL } = task
  const current = task.current ?? 0
  const subject = task.lessonContext ? 'lesson' : task.activeMode
  // A target of 0 or less is replaced: by 1 in a review, by 10 elsewhere. The divisor of the
  // ring's ratio is thus above 0.
  const total = given > 0 ? given : subject === 'review' ? 1 : DEFAULT_GOAL
  // A target that the host didn't name can't be reached.
  const known = given <= 0 || current < total ? 'under way' : current > total ? 'over' : 'reached'
  const wordsLeft = subject === 'learn' ? task.newWordsLeft : undefined
  // With 6 of 10 done and no new words left, min(4, 0) gives 0, which means out of words. At 14 of
  // 10 the -4 is raised to 0.
  const remaining = Math.max(0, Math.min(total - current, wordsLeft ?? Infinity))
  const isOutOfWords = known === 'under way' && wordsLeft !== undefined && remaining === 0
  const status = task.current === null ? 'unknown' : isOutOfWords ? 'out of words' : known
  return { subject, status, current, total, remaining }
}
