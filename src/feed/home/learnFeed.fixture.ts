import { act, renderHook } from '@testing-library/react'
import { expect, vi } from 'vitest'
import { loadDailyStudyProgress } from '@/learning/progress/dailyProgress'
import { eventually, type Learner } from '@/learning/progress/learner.fixture'
import { useLearningFlow } from '@/learning/session/useLearningFlow'
import { LEARN_BOUNDARY_PAGE_ID } from './learnRows'
import { useLearnReports } from './useLearnReports'
import { useLearnView } from './useLearnView'

type LearnFeed = Awaited<ReturnType<typeof startFeed>>['feed']

/** The home feed in learn mode, without its pages: no player ever reports a frame. */
export async function startFeed({ space: spaceId, userId, atEnd }: Learner) {
  const onVisualReady = vi.fn()
  const inputs = {
    spaceId,
    userId,
    visible: true,
    selectedBooks: [],
    recallRequest: null,
    onVisualReady,
    onRecallExit() {},
    onRecallCompleted() {},
  }
  const { result, rerender, unmount } = renderHook(
    (dailyProgress) => {
      const flow = useLearningFlow(spaceId, userId)
      const view = useLearnView(flow, { shown: true })
      useLearnReports({ ...inputs, flow, dailyProgress }, view, { moving: false })
      return { flow, ...view }
    },
    { initialProps: await loadDailyStudyProgress(spaceId) },
  )
  atEnd(unmount)
  // Not inside `act`, which would skip the states that a start goes through.
  await result.current.flow.start()
  await eventually(() => expect(result.current.selectedEntry?.contentUnavailable).toBe(false))
  return { feed: result, onVisualReady, showProgress: rerender, leave: unmount }
}

export async function goToLastWord(feed: LearnFeed) {
  await eventually(() => {
    act(() => feed.current.selectRow(feed.current.snapshot.groups.at(-1)!.id))
    expect(feed.current.boundaryDue).toBe(true)
  })
  act(() => feed.current.selectRow(feed.current.snapshot.groups.at(-1)!.id))
}

export async function goToBoundary(feed: LearnFeed) {
  await goToLastWord(feed)
  act(() => feed.current.selectRow(LEARN_BOUNDARY_PAGE_ID))
  expect(feed.current).toMatchObject({
    selectedPageId: LEARN_BOUNDARY_PAGE_ID,
    clipsVisible: false,
  })
}
