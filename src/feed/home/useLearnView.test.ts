// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { pendingDailyNewTarget, saveDailyNewTarget } from '@/learning/progress/studyPlanSync'
import { EMPTY_FEED_ENTRY_ID } from '@/learning/session/LearningStream'
import { useLearningFlow } from '@/learning/session/useLearningFlow'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { goToBoundary, startFeed } from './learnFeed.fixture'
import { LEARN_BOUNDARY_PAGE_ID, wordCardId } from './learnRows'
import { useLearnView } from './useLearnView'

const learners = setUpLearners()

it("shows a word's card without moving the session, and its clip on the way back to the row", async () => {
  const { feed } = await startFeed(await learners.signIn())
  const [first, second] = feed.current.rows
  act(() => feed.current.selectPage(wordCardId(first!.id)))
  expect(feed.current.selectedPageId).toBe(first!.ids[0])
  expect(feed.current.snapshot.selectedId).toBe(first!.id)
  act(() => feed.current.selectRow(second!.id))
  act(() => feed.current.selectRow(first!.id))
  expect(feed.current.selectedPageId).toBe(first!.id)
})

it('leaves the end of the batch for the first word of an extra one', async () => {
  const { feed } = await startFeed(await learners.signIn())
  await goToBoundary(feed)
  const words = feed.current.snapshot.groups.length
  await act(() => feed.current.flow.startExtraNewBatch())
  expect(feed.current).toMatchObject({
    boundaryDue: true,
    selectedPageId: feed.current.rows[words]!.id,
  })
})

it("goes on when the day's plan has another word in place of one that is known", async () => {
  const { feed } = await startFeed(await learners.signIn())
  await goToBoundary(feed)
  const words = feed.current.snapshot.groups.length
  const { stepId } = feed.current.selectedEntry!.step
  act(() => void feed.current.flow.confirmMastery(stepId, async () => {}))
  await eventually(async () => {
    await act(() => ensureAccountData(true))
    expect(feed.current.selectedPageId).toBe(feed.current.snapshot.groups[words]?.id)
  })
})

it('leaves it for a clip that is asked for, even the one that the learner came from', async () => {
  const { feed } = await startFeed(await learners.signIn())
  await goToBoundary(feed)
  const { stepId, target, clip } = feed.current.selectedEntry!.step
  const identityId = target.targetId.replace('tgt_', 'idn_')
  act(() => void feed.current.flow.openFeed({ identityId, clipId: clip.clipId }))
  await eventually(() =>
    expect(feed.current).toMatchObject({ opening: false, selectedPageId: stepId }),
  )
})

it('is at the end of the batch still when the screens were gone for a while', async () => {
  const learner = await learners.signIn()
  const { feed, leave } = await startFeed(learner)
  await goToBoundary(feed)
  leave()
  const { feed: again } = await startFeed(learner)
  expect(again.current).toMatchObject({ boundaryShown: true, clipsVisible: false })
})

it('has the end of the batch below a word without clips when there is nothing else', async () => {
  const { space, userId, atEnd, upload } = await learners.signIn()
  upload()
  await saveDailyNewTarget(space, 0)
  await eventually(async () => expect(await pendingDailyNewTarget(space)).toBeUndefined())
  const { result: feed, unmount } = renderHook(() => {
    const flow = useLearningFlow(space, userId)
    return { flow, ...useLearnView(flow, { shown: true }) }
  })
  atEnd(unmount)
  await feed.current.flow.start()
  await eventually(() => expect(feed.current.boundaryShown).toBe(true))
  const { id: identityId } = loadContent().words.find(({ clipIds }) => clipIds.length === 0)!
  await act(() => feed.current.flow.openFeed({ identityId }))
  await eventually(() => expect(feed.current.selectedPageId).toBe(EMPTY_FEED_ENTRY_ID))
  act(() => feed.current.selectRow(feed.current.rows.at(-1)!.id))
  expect(feed.current.selectedPageId).toBe(LEARN_BOUNDARY_PAGE_ID)
})
