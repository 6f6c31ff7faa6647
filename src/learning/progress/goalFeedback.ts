/*
 * Tells subscribers when a review has raised the day's count of new words, and whether that
 * reached the goal. `beginGoalFeedback` notes the count before the save; the function it returns
 * reads it again, compares the two and publishes a receipt with haptic feedback. The last progress
 * published for each user and space is shared by all calls, so that overlapping reviews don't
 * announce the same rise twice. A marker for the day keeps the goal from being celebrated again.
 */
import { createListeners } from '@/lib/state/listeners'
import { captureProduct } from '@/lib/reporting/productEvents'
import type { HapticEmitter } from '@/ui/haptics'
import {
  dailyStudyProgressRead,
  loadDailyStudyProgress,
  type DailyStudyProgress,
} from './dailyProgress'
import { learningPresentationMarker } from './presentationMarker'

export type GoalFeedbackKind = 'goal' | 'advance'

/** One rise of the day's count of new words. */
export type GoalFeedbackReceipt = {
  id: number
  user: string
  space: string
  progress: DailyStudyProgress
  kind: GoalFeedbackKind
  previousCount: number
}

export type GoalProgress = DailyStudyProgress & { ratio: number; level: 0 | 2 }

type Count = Pick<DailyStudyProgress, 'day' | 'count' | 'target'>

const listeners = createListeners<[GoalFeedbackReceipt]>()
const lastPublished = new Map<string, Count>()
let lastReceiptId = 0
let lastConsumedId = 0

export const subscribeGoalFeedback = listeners.subscribe

/** True once for each receipt, however many views show it. */
export function consumeGoalFeedback(id: number): boolean {
  // Ids only rise, so the highest one consumed is enough to remember. Consuming 5 uses up 4 as
  // well.
  if (id <= lastConsumedId) return false
  lastConsumedId = id
  return true
}

/** Notes the count before a review is saved. Gives what to call once the review is queued. */
export async function beginGoalFeedback(
  user: string,
  space: string,
  haptics: HapticEmitter,
): Promise<() => Promise<void>> {
  const marker = learningPresentationMarker(user, space, 'haptic-goal')
  const read = dailyStudyProgressRead(user, space)
  // Not through `read`: the save restarts a running fetch of it, which would then count the review.
  const before = await loadDailyStudyProgress(space)
  const key = JSON.stringify([user, space])

  return async () => {
    const after = await read.refresh()
    const isDue = () => {
      const last = lastPublished.get(key)
      // A changed target or a new day makes the last receipt irrelevant, even if its count was
      // higher.
      const isTold = last && isSameGoal(last, after) && last.count >= after.count
      return !isTold && marker.read.snapshot().availability === 'active'
    }
    let kind = goalProgressTransition(before, after)
    if (!kind || !isDue()) return

    if (kind === 'advance') haptics.emit('selection', 'learning-progress')
    else {
      const { result: isFirstToday } = await marker.mark.prepare(after.day).commit()
      // Asked again because another review may have published the same count while the marker was
      // being saved.
      if (!isDue()) return
      if (isFirstToday) {
        captureProduct('daily_goal_reached', { target: after.target })
        // The marker was set earlier today, so this is a raised goal reached again: it is
        // published as an advance, without haptics.
        haptics.emit('success')
      } else kind = 'advance'
    }
    lastPublished.set(key, after)
    const id = ++lastReceiptId
    listeners.notify({ id, user, space, progress: after, kind, previousCount: before.count })
  }
}

export function goalProgressTransition(before: Count, after: Count): GoalFeedbackKind | null {
  // If the day or the target changed during the review, the two counts can't be compared and
  // nothing is told.
  if (after.target <= 0 || !isSameGoal(before, after) || after.count <= before.count) return null
  // With a target of 10, going from 9 to 10 is the goal, while 3 to 4 and 10 to 11 are advances.
  return before.count < before.target && after.count >= after.target ? 'goal' : 'advance'
}

export function projectGoalProgress(progress: DailyStudyProgress): GoalProgress {
  const { count, target } = progress
  // A target of 0 gives 0 instead of a division by zero, and 12 words of 10 give 1.
  const ratio = target > 0 ? Math.min(Math.max(count / target, 0), 1) : 0
  return { ...progress, ratio, level: ratio === 1 ? 2 : 0 }
}

export const isSameGoal = (a: Count, b: Count): boolean => a.day === b.day && a.target === b.target
