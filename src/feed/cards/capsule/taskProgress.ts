import type { FeedTaskCapsuleProps } from '../FeedTaskCapsule'

export type TaskProgress = {
  /** What is being counted. */
  subject: 'lesson' | 'review' | 'learn'
  status: 'under way' | 'reached' | 'over'
  current: number
  /** Never below 1. */
  total: number
  remaining: number
}

export const DEFAULT_GOAL = 10

export function taskProgress(task: FeedTaskCapsuleProps): TaskProgress {
  const { current = 0, total: given = DEFAULT_GOAL } = task
  const subject = task.lessonContext ? 'lesson' : task.activeMode
  const total = given > 0 ? given : subject === 'review' ? 1 : DEFAULT_GOAL
  // A target that the host didn't name can't be reached.
  const status = given <= 0 || current < total ? 'under way' : current > total ? 'over' : 'reached'
  return { subject, status, current, total, remaining: Math.max(0, total - current) }
}
