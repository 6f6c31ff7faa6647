// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { LearningTab } from '@/learning/app/LearningNavigation'
import { useTabSwitch } from './useTabSwitch'

function setUp() {
  const changes: LearningTab[] = []
  const onTabChange = (tab: LearningTab) => void changes.push(tab)
  const props = { activeTab: 'home' as LearningTab, disabled: false, onTabChange }
  const { result, rerender } = renderHook(useTabSwitch, { initialProps: props })
  return {
    changes,
    request: () => result.current.request,
    ask: (tab: LearningTab) => act(() => result.current.askFor(tab)),
    report: (selectedScreenKey: string, provenance: number) =>
      act(() => result.current.handleReport({ selectedScreenKey, provenance })),
    update: (change: Partial<typeof props>) => rerender({ ...props, ...change }),
  }
}

it('changes the tab when the host stands there, not when the learner asks', () => {
  const { changes, request, ask, report } = setUp()
  ask('path')
  expect([request().selectedScreenKey, changes]).toEqual(['path', []])
  report('home', 7) // late news of an earlier page
  expect([request().baseProvenance, changes]).toEqual([7, []])
  report('path', 5)
  expect([request().baseProvenance, changes]).toEqual([7, ['path']])
})

it.each([
  { change: { disabled: true }, why: 'switching is not allowed any more' },
  { change: { activeTab: 'center' as const }, why: 'the tab has changed by other means' },
])('forgets what was asked for when $why', ({ change }) => {
  const { changes, request, ask, report, update } = setUp()
  ask('path')
  update(change)
  update({})
  expect(request().selectedScreenKey).toBe('home')
  report('path', 1)
  expect(changes).toEqual([])
})
