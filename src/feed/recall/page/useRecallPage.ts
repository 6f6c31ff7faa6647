import { useState } from 'react'
import { t } from '@/i18n/translator'
import type { RecallPageProps } from './RecallPageProps'
import { useCourseFeedback } from './useCourseFeedback'
import { useQuestionView } from './useQuestionView'

/** What the parts of a recall page are drawn from. */
export type RecallPartProps = { page: RecallPageProps; view: ReturnType<typeof useRecallPage> }

/** What the page shows, and what its buttons do. */
export function useRecallPage(page: RecallPageProps) {
  const { active, moving, busy, materialStale = false, onClaim, onAnswer, onUndoWrong } = page
  const question = useQuestionView(page)
  const { isExtra, judgement, step } = question
  const isSettled = active && !moving
  const disabled = !isSettled || busy
  const locked = disabled || materialStale
  const canUndo = !isExtra && !page.response && page.draftRecalled === true && !!onUndoWrong

  const [isBurstOver, setBurstOver] = useState(false)
  const feedback = useCourseFeedback({
    submitted: !isExtra && judgement !== undefined,
    correct: judgement === true,
    enabled: !isExtra && isSettled,
  })
  const silently = (action: () => void) => () => {
    feedback.dismiss()
    action()
  }

  return {
    ...question,
    isSettled,
    disabled,
    /** No judgement can be made or changed. */
    locked,
    canUndo,
    bursts: !isExtra && step?.kind === 'graduated' && !isBurstOver && isSettled,
    endBurst: () => setBurstOver(true),
    judge(recalled: boolean): void {
      if (locked) return
      page.onWordPauseTap?.()
      setBurstOver(false)
      const isArmed = feedback.arm()
      if (onClaim) onClaim(recalled)
      else if (isArmed) void onAnswer?.(recalled).then((saved) => saved || feedback.dismiss())
    },
    undo(): void {
      if (locked || !canUndo) return
      setBurstOver(true)
      feedback.dismiss()
      onUndoWrong()
    },
    next: silently(page.onNext),
    retryMedia: { label: t('重试视频'), onPress: silently(page.onRetryMedia), disabled },
  }
}
