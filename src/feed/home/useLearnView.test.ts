// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { useLearningFlow } from '@/learning/session/useLearningFlow'
import { LEARN_BOUNDARY_PAGE_ID, wordCardId } from './learnRows'
import { useLearnView } from './useLearnView'

const learners = setUpLearners()

async function startFeed() {
  const { space, userId, atEnd } = await learners.signIn()
  const { result, unmount } = renderHook(() => {
    const flow = useLearningFlow(space, userId)
    return { flow, ...useLearnView(flow, { shown: true }) }
  })
  atEnd(unmount)
  await act(() => result.current.flow.start())
  return result
}

async function goToBoundary(feed: Awaited<ReturnType<typeof startFeed>>) {
  await eventually(() => {
    act(() => feed.current.selectRow(feed.current.snapshot.groups.at(-1)!.id))
    expect(feed.current.boundaryDue).toBe(true)
  })
  const { groups } = feed.current.snapshot
  act(() => feed.current.selectRow(groups.at(-1)!.id))
  act(() => feed.current.selectRow(LEARN_BOUNDARY_PAGE_ID))
  expect(feed.current).toMatchObject({
    selectedPageId: LEARN_BOUNDARY_PAGE_ID,
    clipsVisible: false,
  })
}

it("shows a word's card without moving the session, and its clip on the way back to the row", async () => {
  const feed = await startFeed()
  const [first, second] = feed.current.rows
  act(() => feed.current.selectPage(wordCardId(first!.id)))
  expect(feed.current.selectedPageId).toBe(first!.ids[0])
  expect(feed.current.snapshot.selectedId).toBe(first!.id)
  act(() => feed.current.selectRow(second!.id))
  act(() => feed.current.selectRow(first!.id))
  expect(feed.current.selectedPageId).toBe(first!.id)
})

it('leaves the end of the batch for the first word of an extra one', async () => {
  const feed = await startFeed()
  await goToBoundary(feed)
  const words = feed.current.snapshot.groups.length
  await act(() => feed.current.flow.startExtraNewBatch())
  expect(feed.current).toMatchObject({
    boundaryDue: true,
    selectedPageId: feed.current.rows[words]!.id,
  })
})

it('leaves it for a clip that is asked for, even the one that the learner came from', async () => {
  const feed = await startFeed()
  await goToBoundary(feed)
  const { stepId, target, clip } = feed.current.selectedEntry!.step
  const identityId = target.targetId.replace('tgt_', 'idn_')
  act(() => void feed.current.flow.openFeed({ identityId, clipId: clip.clipId }))
  await eventually(() =>
    expect(feed.current).toMatchObject({ opening: false, selectedPageId: stepId }),
  )
})
