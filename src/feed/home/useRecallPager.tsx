/*
 * Turns the state of a recall round into the pager's props, with two degrees of blocking. The
 * capsule's sheet or a pending skip covers clip and pager alike, while a busy `recall` or an
 * overlay of the selected page stops the pager only. Swiping forward is off, so an attempt goes to
 * `recall.requestAdvance` instead of turning the page.
 */
import { useMemo } from 'react'
import type { LearningPagerProps } from '@/feed/pager/LearningPager'
import { RecallSaveNotice } from '@/feed/recall/RecallSaveNotice'
import { RecallSkipConfirmation } from '@/feed/recall/RecallSkipConfirmation'
import type { RecallFeed } from '@/learning/recall/feed/useRecallFeed'
import type { LearningPagerInputs } from './LearningPagerInputs'
import type { PageOptions } from './useLearnPages'
import { SCOPE_SHEET } from './useOpenOverlays'
import { useRecallPages } from './useRecallPages'

/**
 * Stands outside the hook, so that its identity is the same on every render.
 */
const askForNothing = () => {}

/** What the pager is given during a review. The way forward leads through an answer or a skip. */
export function useRecallPager(
  inputs: LearningPagerInputs,
  recall: RecallFeed,
  { open, ...options }: PageOptions & { open: ReadonlySet<string> },
): Omit<LearningPagerProps, 'onMotionChange'> {
  const { groups, selectedId, active, busy, skipRequested } = recall
  // The selected page's own menu is left out here: it locks the pager below, but doesn't make the
  // clip inactive.
  const isUncovered = active && !skipRequested && !open.has(SCOPE_SHEET)
  return {
    groups,
    selectedId,
    readyPageIds: useMemo(() => groups.map(({ id }) => id), [groups]),
    renderPage: useRecallPages(inputs, recall, { ...options, isUncovered }),
    enabled: isUncovered && !busy && !open.has(selectedId),
    finite: true,
    forwardSwipeEnabled: false,
    onForwardSwipeAttempt: recall.requestAdvance,
    onSelect: recall.select,
    onSelectGroup: recall.select,
    onEndReached: askForNothing,
    onHorizontalEndReached: recall.requestHorizontal,
    feedback: (
      <>
        <RecallSaveNotice error={recall.error} busy={busy} onRetry={recall.retrySave} />
        <RecallSkipConfirmation
          open={skipRequested}
          onCancel={recall.cancelSkip}
          onConfirm={recall.confirmSkip}
        />
      </>
    ),
  }
}
