// @vitest-environment jsdom
import { act } from '@testing-library/react'
import { expect, it } from 'vitest'
import { loadDailyStudyProgress } from '@/learning/progress/dailyProgress'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { goToBoundary, goToLastWord, startFeed } from './learnFeed.fixture'
import { LEARN_BOUNDARY_PAGE_ID } from './learnRows'

const learners = setUpLearners()
const TWO_DAYS_MS = 2 * 86_400_000

it('lets start-up wait for a first frame, but not on the closing page', async () => {
  const { feed, onVisualReady } = await startFeed(await learners.signIn())
  expect(onVisualReady).not.toHaveBeenCalled()
  await goToBoundary(feed)
  expect(onVisualReady).toHaveBeenCalled()
})

it("doesn't let start-up wait for a clip whose content is missing", async () => {
  const { onVisualReady } = await startFeed(await learners.signIn())
  learners.control.plan({ path: '*/materials', status: 503, times: 100 })
  await powerSyncDatabase.execute('DELETE FROM cache_space_clip_materials')
  await eventually(() => expect(onVisualReady).toHaveBeenCalled())
})

it("ends an earlier day's feed at its closing page, and not on a clip", async () => {
  const learner = await learners.signIn()
  const { feed, showProgress } = await startFeed(learner)
  const later = await loadDailyStudyProgress(learner.space, Date.now() + TWO_DAYS_MS)
  await goToLastWord(feed)
  showProgress(later)
  expect(feed.current.flow.state.status).toBe('active')
  act(() => feed.current.selectRow(LEARN_BOUNDARY_PAGE_ID))
  expect(feed.current.flow.state.status).toBe('idle')

  // The next feed is not ended for the same day again, whichever day its plan has.
  await act(() => feed.current.flow.start())
  await goToBoundary(feed)
})
