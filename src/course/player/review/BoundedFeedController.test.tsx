// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, renderHook, screen, within } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, expect, it, vi } from 'vitest'
import { CourseProvider, useCourses } from '@/course/content/CourseProvider'
import * as capsule from '@/feed/cards/FeedTaskCapsule'
import * as clipScreen from '@/feed/clip/LearningFlowScreen'
import type { LearningFlowScreenProps } from '@/feed/clip/LearningFlowScreenProps'
import { setUpLearners } from '@/learning/progress/learner.fixture'
import * as connectivity from '@/lib/connectivity/serviceConnectivity'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { playingSounds } from '@/platform/audio/index.node'
import { mountedPagers } from '@/platform/feed-pager/index.node'
import * as confirmation from '../overlays/CourseExitConfirmation'
import { BoundedFeedController } from './BoundedFeedController'
import { expressionCard } from './lessonReviewItems'
import { useCourseAudio } from './useCourseAudio'

const learners = setUpLearners()
/**
 * The lesson that is opened, reviewed and handed to the controller; all three have to agree.
 */
const LESSON = 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6:myself'

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/** The clip screen, the capsule and the sheet have tests of their own: here they only take their props. */
async function reviewing(beforeReview = () => {}) {
  // Signs in a learner and mounts the controller next to the hook under one CourseProvider, so
  // what `courses.current` changes is what the controller reads.
  const { userId, space } = await learners.signIn()
  // The latest props of each clip page by its step id. Entries are overwritten but not removed, so
  // a page that has been unmounted is still listed.
  const clips = new Map<string, LearningFlowScreenProps>()
  vi.spyOn(clipScreen, 'LearningFlowScreen').mockImplementation((props) => {
    clips.set(props.step.stepId, props)
    return <>{props.headerLeading}</>
  })
  const header = vi.spyOn(capsule, 'FeedTaskCapsule').mockReturnValue(<></>)
  const question = vi.spyOn(confirmation, 'CourseExitConfirmation').mockReturnValue(null)
  const onLeave = vi.fn()
  // A plain variable, so changing it shows nothing until `rerender` is called.
  let online = true
  // Renders nothing until startReview has set the lesson under review.
  const Review = () =>
    useCourses().reviewingLessonId && (
      <BoundedFeedController
        spaceId={space}
        userId={userId}
        lessonId={LESSON}
        visible
        onLeave={onLeave}
      />
    )
  const { result: courses, rerender } = renderHook(useCourses, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={getSessionQueryClient()}>
        <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
          <CourseProvider scope={`${userId}:${space}`}>
            {children}
            {online && <Review />}
          </CourseProvider>
        </SafeAreaInsetsContext>
      </QueryClientProvider>
    ),
  })
  // The courses have to be ready before a lesson can be opened. `beforeReview` runs between
  // opening and reviewing, so a failure planned there is in place for the review's first request
  // and leaves the opening alone.
  await expect.poll(() => courses.current.ready).toBe(true)
  await act(() => courses.current.openLesson(LESSON))
  beforeReview()
  act(() => courses.current.startReview(LESSON))
  return {
    clips,
    onLeave,
    /** A lost connection takes the screens away. */
    setOnline(isOnline: boolean) {
      const snapshot = connectivity.getServiceConnectivitySnapshot()
      const status = isOnline ? 'available' : 'unavailable'
      vi.spyOn(connectivity, 'getServiceConnectivitySnapshot').mockReturnValue({
        ...snapshot,
        status,
      })
      online = isOnline
      rerender()
    },
    // Both read the last call at the time they are called. Call them again after an `act`, or the
    // props are those of an earlier render.
    header: () => header.mock.lastCall![0],
    question: () => question.mock.lastCall![0],
  }
}

/**
 * The pager of the review is the one mounted without an axis. The result is undefined while there
 * is none, which the tests use to wait for it.
 */
const vertical = () => mountedPagers().find(({ axis }) => !axis)

it('shows words on their clips and sentences as text, and counts them to its end', async () => {
  const { clips, header, question, onLeave } = await reviewing()
  await expect.poll(vertical).toBeDefined()
  expect([...clips.values()].find(({ active }) => active)?.step.target.writtenForm).toBe('私')
  expect(header()).toMatchObject({
    current: 0,
    total: 6,
    label: '介绍自己',
    lessonContext: { stageTitle: '入门', lessonNumber: 2 },
  })
  // The first page has index 0, but the sheet counts the page in view as completed, hence 1 of 6.
  // While the question is open the pager must not move.
  act(header().onOpenPath!)
  expect(question()).toMatchObject({ open: true, completed: 1, total: 6 })
  expect(vertical()!.enabled).toBe(false)
  act(question().onContinue)

  // Jumps to a page that has text and no clip. Behind it there must be the plain underlay, as a
  // clip's skeleton would show through.
  for (const id of ['expr-2', 'expr-5']) act(() => vertical()!.onPageSelected({ id }))
  screen.getByText('彼は先生です。')
  const behindText = within(screen.getByTestId('pager-loading-underlay'))
  expect(behindText.queryByTestId('clip-loading-skeleton')).toBeNull()
  act(() => vertical()!.onPageSelected({ id: 'bounded-complete' }))
  // The closing page has index 6, one past the last expression. The sheet's count is capped there,
  // so it says 6 and not 7.
  expect([header().current, question().completed]).toEqual([6, 6])
  fireEvent.click(screen.getByTestId('bounded-feed-done'))
  expect(onLeave).toHaveBeenCalledOnce()
})

it('goes on at the same word after a lost connection', async () => {
  const { header, setOnline } = await reviewing()
  await expect.poll(vertical).toBeDefined()
  act(() => vertical()!.onPageSelected({ id: 'expr-2' }))
  // Going offline unmounts the controller with all its state, so the position it returns to must
  // be kept outside it.
  setOnline(false)
  expect(vertical()).toBeUndefined()
  setOnline(true)
  await expect.poll(vertical).toBeDefined()
  expect(header().current).toBe(2)
})

it('lets a word be mastered once it has been seen, which settles all its clips', async () => {
  const { clips } = await reviewing()
  // A clip page's id is the word's id, a colon and more. Filtering afresh each time gives the
  // current props.
  const pagesOfWord = () =>
    [...clips.values()].filter(({ step }) => step.stepId.startsWith('expr-0:'))
  await expect.poll(() => pagesOfWord().length).toBeGreaterThan(1)
  expect(pagesOfWord()[0]).toMatchObject({ readOnly: false, disabled: true })
  // The first frame lifts `disabled` for this page; before it the word can't be mastered although
  // it isn't read-only.
  act(() => pagesOfWord()[0]!.onFirstFrame!())
  expect(pagesOfWord()[0]!.disabled).toBe(false)
  await act(async () => pagesOfWord()[0]!.onConfirmMastery(async () => {}))
  // Only one clip was used to master the word, yet each page recorded for it has to turn
  // read-only.
  expect(pagesOfWord().filter(({ readOnly }) => !readOnly)).toEqual([])
})

it('takes a network failure for no lack of clips', async () => {
  // Up to 99 requests fail, so repeated attempts fail too until the plans are cleared. Without any
  // feed data the sheet counts 0 completed, while the total is already known.
  const { question } = await reviewing(() =>
    learners.control.plan({ path: '*/feed/horizontal', status: 500, times: 99 }),
  )
  const retry = await screen.findByTestId('bounded-feed-load-retry', {}, { timeout: 60_000 })
  expect(question()).toMatchObject({ completed: 0, total: 6 })
  learners.control.clearPlans()
  fireEvent.click(retry)
  await expect.poll(vertical).toBeDefined()
})

// Drives the audio hook alone. `selected` stands for being on the page, `active` for nothing
// covering it.
it('speaks a text page once for each arrival, and not again after a sheet', async () => {
  const card = expressionCard({
    id: 'expr-0',
    text: '猫',
    speech: { uri: 'https://media.test/cat.mp3' },
  })
  const { result, rerender } = renderHook((page) => useCourseAudio(card, page), {
    initialProps: { active: true, selected: true },
  })
  const isSpeaking = () => result.current.loading || result.current.playing
  expect(isSpeaking()).toBe(false)
  // Nothing may sound before the page reports that it is ready, even though it is active and
  // selected from the start.
  act(result.current.onReady)
  await expect.poll(() => playingSounds).toHaveLength(1)

  // A `play` taken while the page was active is called after it has been covered, and must stay
  // silent. Uncovering the page doesn't start the sound either, since the page was selected
  // throughout.
  const { play } = result.current
  rerender({ active: false, selected: true })
  act(() => play('speech'))
  rerender({ active: true, selected: true })
  expect([isSpeaking(), playingSounds]).toEqual([false, []])
  // Leaving and coming back is a new arrival: it speaks again, with no second onReady.
  rerender({ active: false, selected: false })
  rerender({ active: true, selected: true })
  expect(isSpeaking()).toBe(true)
})
