import { useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import { markFeedHintLearned } from '@/feed/hints/feedHintJourney'
import type { LearningFlow } from '@/learning/session/useLearningFlow'
import { useVideoWait } from '@/learning/session/videoWait'
import { useSessionState } from '@/lib/session/sessionMemory'
import { groupOfWordCard, LEARN_BOUNDARY_PAGE_ID, learnRows, wordCardId } from './learnRows'

export type LearnView = ReturnType<typeof useLearnView>

/** A word card or the boundary. The session knows neither, and stays on the clip page `from`. */
type Detour = { pageId: string; from: string }

/** The rows of learn mode, where in them the learner is, and where their moves lead. */
export function useLearnView({ stream, state }: LearningFlow, { shown }: { shown: boolean }) {
  const snapshot = useSyncExternalStore(stream.subscribe, stream.getSnapshot)
  const { entries, groups, selectedId: stepId, emptyMessage, moreStatus } = snapshot
  const opening = state.status === 'active' && state.feedOpening === true
  const [taken, setDetour] = useSessionState<Detour | null>('feed-detour', () => null)
  // When the session moves by itself, to a new batch or to a clip that was asked for, it is followed.
  const detour = taken?.from === stepId && !opening ? taken.pageId : undefined
  if (taken && !detour) setDetour(null)

  const isEmpty = entries.length === 0
  const isSpent = moreStatus === 'empty'
  // The notice that nothing could be opened lies above the clips, or else above the end of the batch.
  const isEndNext = emptyMessage ? isEmpty && isSpent : isEmpty || isSpent
  const boundaryDue = state.status === 'active' && !opening && isEndNext
  const isAllThereIs = isEmpty && !emptyMessage
  const boundaryShown = boundaryDue && (detour === LEARN_BOUNDARY_PAGE_ID || isAllThereIs)
  const clipsVisible = shown && !boundaryShown
  const entryById = useMemo(
    () => new Map(entries.map((page) => [page.step.stepId, page])),
    [entries],
  )
  const position = groups.findIndex(({ ids }) => ids.includes(stepId))
  const selectedGroup = groups[position]
  // Whoever is past the last word has asked for the next one, and it has come.
  const isPastLast = detour === LEARN_BOUNDARY_PAGE_ID
  const awaitedId = isPastLast ? groups[position + 1]?.selectedId : undefined
  useLayoutEffect(() => {
    if (awaitedId) stream.select(awaitedId)
  }, [stream, awaitedId])
  const cardGroupId =
    selectedGroup && detour === wordCardId(selectedGroup.id) ? selectedGroup.id : undefined
  const { rows, readyPageIds } = useMemo(
    () => learnRows(groups, { cardGroupId, boundaryDue }),
    [groups, cardGroupId, boundaryDue],
  )
  const swipeWait = useVideoWait(clipsVisible, 'member', false)

  const selectBoundary = () => {
    stream.settleCurrent()
    setDetour({ pageId: LEARN_BOUNDARY_PAGE_ID, from: stepId })
  }
  const selectClip = (pageId: string) => {
    setDetour(null)
    stream.select(pageId)
  }
  const selectPage = (pageId: string) => {
    if (pageId === LEARN_BOUNDARY_PAGE_ID) return selectBoundary()
    if (groupOfWordCard(pageId)) return setDetour({ pageId, from: stepId })
    if (pageId !== stepId && entryById.has(pageId)) {
      swipeWait.start('horizontal', { page: pageId })
      void markFeedHintLearned('horizontal-swipe')
    }
    selectClip(pageId)
  }
  const selectRow = (rowId: string) => {
    if (rowId === LEARN_BOUNDARY_PAGE_ID) return selectBoundary()
    if (rowId !== selectedGroup?.id) {
      if (groups.some(({ id }) => id === rowId)) swipeWait.start('vertical', { group: rowId })
      void markFeedHintLearned('vertical-swipe')
    }
    setDetour(null)
    stream.selectGroup(rowId)
  }

  const rowPageId = cardGroupId ? wordCardId(cardGroupId) : stepId
  return {
    snapshot,
    entryById,
    rows,
    readyPageIds,
    selectedPageId: boundaryShown ? LEARN_BOUNDARY_PAGE_ID : rowPageId,
    selectedGroup,
    selectedEntry: entryById.get(stepId),
    opening,
    openingError: state.status === 'active' ? state.transitionError : undefined,
    boundaryDue,
    boundaryShown,
    /** Clips may play. */
    clipsVisible,
    swipeWait,
    selectClip,
    selectPage,
    selectRow,
  }
}
