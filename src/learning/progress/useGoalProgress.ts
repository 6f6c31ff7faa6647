/*
 * Joins the day's progress as last read with receipts of goal feedback, which can arrive sooner.
 * An effect keeps the latest receipt for this user and space while the feed is active; rendering
 * then decides whether it still fits the goal and which count to show.
 */
import { useEffect, useMemo, useState } from 'react'
import { appState } from '@/platform/app-state'
import type { DailyStudyProgress } from './dailyProgress'
import {
  consumeGoalFeedback,
  isSameGoal,
  projectGoalProgress,
  subscribeGoalFeedback,
  type GoalFeedbackReceipt,
  type GoalProgress,
} from './goalFeedback'

export type GoalProgressView = {
  progress: GoalProgress | null
  cue: GoalFeedbackReceipt | null
  /** A view plays the cue only when this answers true. */
  onConsumeCue: (id: number) => boolean
}

/** The day's progress to show, a step ahead of the read when a review has just raised it. */
export function useGoalProgress(
  user: string | null | undefined,
  space: string | null | undefined,
  daily: DailyStudyProgress | null,
  active: boolean,
): GoalProgressView {
  const [receipt, setReceipt] = useState<GoalFeedbackReceipt | null>(null)
  useEffect(() => {
    if (!active) return
    const stop = subscribeGoalFeedback((next) => {
      const isOurs = next.user === user && next.space === space
      // A receipt that comes while the app isn't active is dropped, not kept for later.
      if (isOurs && appState.current() === 'active') setReceipt(next)
    })
    return () => {
      stop()
      setReceipt(null)
    }
  }, [user, space, active])

  // The effect clears the receipt only after a render with a new user or space, so that render
  // must rule it out itself.
  const isHeld = active && receipt?.user === user && receipt?.space === space
  const cue = isHeld && receipt && daily && isSameGoal(receipt.progress, daily) ? receipt : null
  return useMemo(() => {
    // With a receipt of 4 and a read of 3, 4 is shown; once the read reaches 4 it takes over,
    // while the cue stays.
    const shown = daily && cue && cue.progress.count > daily.count ? cue.progress : daily
    return { progress: shown && projectGoalProgress(shown), cue, onConsumeCue: consumeGoalFeedback }
  }, [daily, cue])
}
