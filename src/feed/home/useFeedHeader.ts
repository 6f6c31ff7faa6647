import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import type { FeedMode, FeedTaskCapsuleProps } from '@/feed/cards/FeedTaskCapsule'
import { t, useTranslation } from '@/i18n/translator'
import { DEFAULT_DAILY_REVIEW_CAP, DEFAULT_DAILY_WORD_GOAL } from '@/learning/progress/dailyGoals'
import { saveDailyNewTarget, saveDailyReviewCap } from '@/learning/progress/studyPlanSync'
import { useGoalProgress } from '@/learning/progress/useGoalProgress'
import { recallEntryQuery } from '@/learning/recall/recallEntry'
import type { RecallSession } from '@/learning/recall/recallSession'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { captureProduct } from '@/lib/reporting/productEvents'
import { bookLabelOf, bookTitleOf } from './counts/bookNames'
import { reviewCounts } from './counts/reviewCounts'
import type { LearningPagerInputs } from './LearningPagerInputs'

export type FeedHeader = ReturnType<typeof useFeedHeader>

const NONE: readonly string[] = []

type HeaderOptions = {
  onSheetChange: (open: boolean) => void
  /** The review round that is under way. */
  recallSession?: RecallSession | null
}

/** What the capsule at the head of every page is given, and the day's figures behind it. */
export function useFeedHeader(inputs: LearningPagerInputs, options: HeaderOptions) {
  useTranslation()
  const { spaceId, userId, visible, dailyProgress, selectedBooks } = inputs
  const { onRecallStart, onRecallExit, onOpenBooks } = inputs
  const { refreshPlan } = inputs.flow
  const { onSheetChange, recallSession } = options
  const learning = inputs.recallRequest === null

  const goalProgress = useGoalProgress(userId, spaceId, dailyProgress, visible && learning)
  const { count: todayNewCount = null, target: dailyNewGoal = DEFAULT_DAILY_WORD_GOAL } =
    goalProgress.progress ?? {}
  // The count may be a step ahead of the rest.
  const newWordsLeft =
    dailyProgress && dailyProgress.newWordsLeft - ((todayNewCount ?? 0) - dailyProgress.count)
  const { data: recallEntry, dataUpdatedAt: countedAt } = useQuery({
    ...recallEntryQuery(userId ?? '', spaceId),
    enabled: userId !== null && visible && learning,
  })
  const session = useUncountedRound(recallSession, countedAt)
  const { reviewCap = DEFAULT_DAILY_REVIEW_CAP, reviewedTodayIds = [] } = dailyProgress ?? {}
  const { available = 0, awaitedIds = NONE } = recallEntry ?? {}
  const { reviewDone, reviewDueTotal, effectiveReviewTarget, nextReviewLimit } = reviewCounts({
    reviewedTodayIds,
    available,
    missedTodayIds: recallEntry?.missedTodayIds,
    reviewCap,
    session,
  })
  const reviewsKnown = dailyProgress !== null && (recallEntry ?? recallSession) != null
  const bookTitle = bookTitleOf(selectedBooks)
  const label = learning ? bookLabelOf(selectedBooks) : t('复习')
  const { cue } = goalProgress

  const capsule = useMemo((): FeedTaskCapsuleProps => {
    const selectMode = (mode: FeedMode) => {
      if (mode === 'review') onRecallStart?.(nextReviewLimit)
      else if (!learning) onRecallExit()
    }
    const changeDailyGoal = async (target: number) => {
      await saveDailyNewTarget(spaceId, target)
      if (target !== dailyNewGoal) captureProduct('daily_goal_changed', { kind: 'new', target })
      await refreshPlan()
    }
    return {
      label,
      activeMode: learning ? 'learn' : 'review',
      scopeSummary: bookTitle,
      current: learning ? todayNewCount : reviewDone,
      total: learning ? dailyNewGoal : effectiveReviewTarget,
      learnDone: todayNewCount,
      // Where no new words are wanted, it would count towards ten.
      newWordsLeft: dailyNewGoal > 0 ? (newWordsLeft ?? undefined) : 0,
      dailyGoal: dailyNewGoal,
      reviewDone,
      reviewDueTotal: reviewsKnown ? reviewDueTotal : null,
      reviewCap,
      transition: cue && {
        seq: cue.id,
        from: cue.previousCount,
        to: todayNewCount ?? 0,
        kind: cue.kind,
      },
      visible,
      onOpenBooks,
      onSelectMode: selectMode,
      onChangeDailyGoal: (target) => void changeDailyGoal(target).catch(logUnsaved),
      onChangeReviewCap: (cap) => void saveDailyReviewCap(spaceId, cap).catch(logUnsaved),
      onOverlayVisibilityChange: onSheetChange,
    }
  }, [
    label,
    learning,
    bookTitle,
    todayNewCount,
    dailyNewGoal,
    newWordsLeft,
    reviewDone,
    reviewDueTotal,
    reviewsKnown,
    effectiveReviewTarget,
    nextReviewLimit,
    reviewCap,
    cue,
    visible,
    spaceId,
    onOpenBooks,
    onRecallStart,
    onRecallExit,
    onSheetChange,
    refreshPlan,
  ])

  return {
    capsule,
    goalProgress,
    recallEntry,
    awaitedIds,
    bookTitle,
    todayNewCount: todayNewCount ?? 0,
    dailyNewGoal,
    dueReviewCount: reviewDueTotal - reviewDone,
    /** Also with the words that wait to be sent: after a restart, the day's new ones may be among them. */
    reviewDueTotal: reviewsKnown ? reviewDueTotal + awaitedIds.length : undefined,
    reviewsKnown,
    nextReviewLimit,
  }
}

/**
 * The round that is under way, or else the last one until the words that are left have been counted
 * again. The closing page would offer what was just reviewed.
 */
function useUncountedRound(session: RecallSession | null | undefined, countedAt: number) {
  const [last, setLast] = useState({ session, countedAt })
  if (session && session !== last.session) setLast({ session, countedAt })
  return session ?? (last.countedAt === countedAt ? last.session : undefined)
}

/** The capsule goes on showing the old value, which is all that the learner needs to know. */
function logUnsaved(error: unknown): void {
  debugFail('state', 'study_plan_save_failed', { reason: errorText(error) })
}
