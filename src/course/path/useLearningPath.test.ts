// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { sampleCourses, sampleLevel, sampleNode, sampleUnit } from './samplePath.fixture'
import { useLearningPath, type PathCourses, type PathHost } from './useLearningPath'

const levels = [
  sampleLevel('one', [
    sampleUnit(
      'unit',
      ['a', 'b', 'c'].map((id) => sampleNode(id)),
    ),
  ]),
]

afterEach(() => {
  cleanup()
  // The simulated application state is shared by the tests, so one that ended in the background
  // would stop lessons from being prepared in the next.
  simulateAppState('active')
})

/**
 * Renders the hook with a course that is ready and idle. Lessons open successfully unless a test
 * makes `openLesson` resolve to false.
 */
function showPath(hostChange: Partial<PathHost> = {}) {
  const openLesson = vi.fn(async () => true)
  const preparations: { lessonId: string; signal: AbortSignal }[] = []
  let courses: PathCourses = {
    ...sampleCourses({ levels }),
    ready: true,
    pathNavigationReady: true,
    pathJumpAvailable: true,
    loadError: null,
    pathNavigationError: null,
    loadingLesson: false,
    entryPhase: null,
    requestedLessonId: null,
    lessonLoadError: null,
    retryLoad: vi.fn(),
    refreshCatalog: vi.fn(),
    refreshProgress: vi.fn(),
    openLesson,
    retryLesson: async () => true,
    preloadLesson: async (lessonId, signal) => void preparations.push({ lessonId, signal }),
  }
  const host = { active: true, onEnter: vi.fn(), ...hostChange }
  const { result, rerender } = renderHook(() => useLearningPath(courses, host))
  // The hook's callback reads `courses` and `host` anew at each render, so changing them and
  // rendering again is enough. Earlier changes stay in force.
  const change = (next: Partial<PathCourses>, nextHost: Partial<PathHost> = {}) => {
    courses = { ...courses, ...next }
    Object.assign(host, nextHost)
    rerender()
  }
  // These handlers come from the first render and are called after later ones, so the tests also
  // require that they act on the latest state.
  const { onNode, onStart, onChooseLesson, onConfirmJump, onChart, onGuide } =
    result.current.pattern
  // The signals are read when this is called, so a lesson shows as stopped if its preparation was
  // aborted at any time since it began.
  const prepared = () =>
    preparations.map(({ lessonId, signal }) => (signal.aborted ? `${lessonId} stopped` : lessonId))
  const asks = {
    onNode,
    onStart,
    onChooseLesson: onChooseLesson!,
    onConfirmJump,
    onChart,
    onGuide: onGuide!,
  }
  return { result, change, host, openLesson, prepared, ...asks }
}

it('hands a confirmed jump to the provider, and brings a failure back to that lesson’s node', async () => {
  const path = showPath()
  path.openLesson.mockResolvedValue(false)
  act(() => path.onChooseLesson('c'))
  expect(path.result.current.pattern.jump).toEqual({ title: 'Lesson c', skippedCount: 2 })
  await act(async () => path.onConfirmJump())
  expect(path.openLesson.mock.calls).toEqual([['c', ['a', 'b']]])

  // While a lesson loads, the pattern reports no selected node and onNode is ignored. The
  // selection of c is still kept inside, and so its popover can return with the error.
  path.change({ loadingLesson: true, requestedLessonId: 'c' })
  act(() => path.onNode(null))
  expect(path.result.current.pattern).toMatchObject({ selectedNodeId: null, ready: false })
  path.change({ loadingLesson: false, lessonLoadError: new Error('Refused') })
  expect(path.result.current.pattern).toMatchObject({
    selectedNodeId: 'c',
    openingError: { lessonId: 'c' },
  })
  // The error belongs to the node of the failed lesson: it goes when another node is selected and
  // is back when c is selected again.
  act(() => path.onNode('a'))
  expect(path.result.current.pattern.openingError).toBeUndefined()

  act(() => path.onNode('c'))
  expect(path.host.onEnter).not.toHaveBeenCalled()
  await act(async () => path.result.current.pattern.openingError?.retry())
  expect(path.host.onEnter).toHaveBeenCalledOnce()
  expect(path.result.current.pattern.selectedNodeId).toBeNull()
})

it('drops a jump that progress has overtaken, and offers none where jumps can’t be kept', () => {
  const path = showPath()
  act(() => path.onChooseLesson('c'))
  // With a and b done, c has nothing left to skip. The jump is worked out anew from progress at
  // each render, so it vanishes without being cancelled, and a late confirmation opens nothing.
  path.change(sampleCourses({ levels, done: ['a', 'b'] }))
  expect(path.result.current.pattern.jump).toBeUndefined()
  act(path.onConfirmJump)
  path.change({ ...sampleCourses({ levels }), pathJumpAvailable: false })
  act(() => path.onChooseLesson('c'))
  expect(path.result.current.pattern.jump).toBeUndefined()
  expect(path.openLesson).not.toHaveBeenCalled()
})

it('asks a guest to sign in, and opens and prepares nothing', () => {
  const path = showPath({ onRequireAccount: vi.fn() })
  act(() => path.onStart('a'))
  // For a guest this goes straight to the account request, although c would otherwise ask for a
  // confirmation.
  act(() => path.onChooseLesson('c'))
  expect(path.host.onRequireAccount).toHaveBeenCalledTimes(2)
  expect([path.openLesson.mock.calls, path.prepared()]).toEqual([[], []])
})

it('prepares the next lesson once, and not in the background or under the chart', () => {
  const path = showPath()
  act(() => path.onNode('a'))
  // Neither a catalog with the same content nor leaving the tab starts the preparation again,
  // because it depends on the lesson's id and not on `active`.
  path.change(sampleCourses({ levels }), { active: false })
  expect(path.prepared()).toEqual(['a'])
  act(() => simulateAppState('background'))
  act(() => simulateAppState('active'))
  expect(path.prepared()).toEqual(['a stopped', 'a'])
  // Progress moves the current lesson to b, which stops a and starts b. The chart then covers the
  // path and stops b as well.
  path.change(sampleCourses({ levels, done: ['a'] }))
  act(path.onChart)
  expect(path.prepared()).toEqual(['a stopped', 'a stopped', 'b stopped'])
})

it('closes popover and guide when its tab is left, and keeps the chart', () => {
  const path = showPath()
  act(path.onChart)
  act(() => path.onGuide('unit'))
  act(() => path.onNode('a'))
  path.change({}, { active: false })
  path.change({}, { active: true })
  // The tab is active again, but the pattern isn't, since the open chart still covers it.
  expect(path.result.current).toMatchObject({
    guide: undefined,
    chart: {},
    pattern: { active: false, selectedNodeId: null },
  })
})
