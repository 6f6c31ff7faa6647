// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, expect, it, vi } from 'vitest'
import * as provider from '@/course/content/CourseProvider'
import type { CoursesState } from '@/course/content/useCoursesState'
import { card, finishedAttempt, usage } from '@/course/model/cards.fixture'
import { EMPTY_COURSE_PROGRESS } from '@/course/model/courseProgress'
import { EMPTY_COURSE_CATALOG } from '@/course/model/courseRelease'
import { t } from '@/i18n/translator'
import * as navigation from '@/learning/app/LearningNavigation'
import * as confirmation from './CourseExitConfirmation'
import { CourseOverlayController } from './CourseOverlayController'

/**
 * Quiet state that each test spreads its own fields over. Fields missing here, such as cancelExit,
 * are undefined in a render, which the cast in the helper lets through.
 */
const AT_REST = {
  entryPhase: null,
  exitLessonId: null,
  saving: false,
  saveError: null,
  catalog: EMPTY_COURSE_CATALOG,
  progress: EMPTY_COURSE_PROGRESS,
}

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * Builds the element and sets what both hooks return. Passing a new call to rerender therefore
 * changes the state the component reads, and whatever a call leaves out goes back to rest.
 */
function overlays(
  state: Partial<CoursesState>,
  { routePath = '/', activeTab = 'path' as navigation.LearningTab } = {},
) {
  vi.spyOn(provider, 'useCourses').mockReturnValue({ ...AT_REST, ...state } as CoursesState)
  vi.spyOn(navigation, 'useLearningNavigation').mockReturnValue({ activeTab, manageBooksNonce: 0 })
  return (
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <CourseOverlayController routePath={routePath} />
    </SafeAreaInsetsContext>
  )
}

// The tab matters only on the route '/': with 'home' chosen the loader is hidden there but shown
// on '/lesson'. In the phase 'leaving' it is still rendered, yet must no longer be announced.
it.each([
  { entryPhase: 'grace', place: {}, shown: false },
  { entryPhase: 'visible', place: {}, shown: true },
  { entryPhase: 'visible', place: { activeTab: 'home' }, shown: false },
  { entryPhase: 'visible', place: { activeTab: 'home', routePath: '/lesson' }, shown: true },
  { entryPhase: 'leaving', place: {}, shown: false },
] as const)(
  'announces the loader in the phase $entryPhase at $place: $shown',
  ({ entryPhase, place, shown }) => {
    render(overlays({ entryPhase }, place))
    expect(screen.queryByRole('progressbar') !== null).toBe(shown)
  },
)

it('keeps title and counts on the sheet while it slides away', () => {
  // The stub draws nothing and records its props, so the last call tells what the sheet would
  // show.
  const sheet = vi.spyOn(confirmation, 'CourseExitConfirmation').mockReturnValue(null)
  const lesson = {
    id: 'l',
    title: 'Lesson',
    revision: 1,
    cards: ['a', 'b', 'c'].map((id) => card(usage(), [], id)),
  }
  // 'gone' is no card of this lesson, so one of three cards counts as completed, not two.
  const attempts = { l: { ...finishedAttempt(lesson), completed: ['a', 'gone'] } }
  const catalog = { ...EMPTY_COURSE_CATALOG, lessons: [lesson] }
  const { rerender } = render(
    overlays({ exitLessonId: 'l', catalog, progress: { ...EMPTY_COURSE_PROGRESS, attempts } }),
  )
  // At rest the catalog is empty too, so title and counts can come only from what was kept while
  // the sheet was open.
  rerender(overlays({}))
  expect(sheet.mock.lastCall![0]).toMatchObject({
    open: false,
    title: 'Lesson',
    completed: 1,
    total: 3,
  })
})

it('shows a save only after it has failed, and then until a retry has succeeded', () => {
  const retrySave = vi.fn()
  const isSaying = (text: string) => screen.queryByText(text) !== null
  const { rerender } = render(overlays({ saving: true }))
  expect(isSaying(t('正在保存…'))).toBe(false)
  rerender(overlays({ saveError: new Error('Refused.'), retrySave }))
  // Swapped without a rerender: the click's own state change causes the render that first reads
  // saving as true.
  vi.mocked(provider.useCourses).mockReturnValue({ ...AT_REST, saving: true } as CoursesState)
  fireEvent.click(screen.getByText(t('重试保存')))
  expect([retrySave.mock.calls.length, isSaying(t('正在保存…'))]).toEqual([1, true])
  // A render with neither a save nor an error ends the retry, so the save after it is silent
  // again.
  rerender(overlays({}))
  rerender(overlays({ saving: true }))
  expect(isSaying(t('正在保存…'))).toBe(false)
})
