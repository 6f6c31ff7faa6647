// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { usePathCompletionSequence } from './usePathCompletionSequence'

type Options = Parameters<typeof usePathCompletionSequence>[0]

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

function showPath() {
  let options: Options = {
    scope: 'one',
    ready: true,
    active: true,
    reducedMotion: false,
    focusId: 'c',
    completedIds: ['a'],
  }
  const { result, rerender } = renderHook(() => usePathCompletionSequence(options))
  const change = (next: Partial<Options>) => {
    options = { ...options, ...next }
    rerender()
  }
  const after = (ms: number) => {
    act(() => void vi.advanceTimersByTime(ms))
    return result.current.sequence?.phase
  }
  return { result, change, after }
}

it('locates, celebrates, moves and activates, and waits while the path is covered', () => {
  const { result, change, after } = showPath()
  expect(after(0)).toBeUndefined()
  change({ focusId: 'd', completedIds: ['a', 'c'] })
  act(result.current.arrived)
  expect(after(5000)).toBe('locate')
  act(result.current.located)
  expect(after(599)).toBe('complete')
  change({ active: false })
  expect(after(5000)).toBe('complete')
  change({ active: true })
  expect([after(599), after(1), after(5000)]).toEqual(['complete', 'move', 'move'])
  act(result.current.arrived)
  expect([after(599), after(1)]).toEqual(['activate', undefined])
})

it.each<{ why: string; changes: Partial<Options>[]; sequence: object | null }>([
  {
    why: 'the current node is among two',
    changes: [{ focusId: 'd', completedIds: ['a', 'b', 'c'] }],
    sequence: { completed: 'c', next: 'd', unlocksNext: true },
  },
  {
    why: 'a skipped node is caught up on',
    changes: [{ completedIds: ['a', 'b'] }],
    sequence: { completed: 'b', next: 'c', unlocksNext: false },
  },
  {
    why: 'the last node is done',
    changes: [{ completedIds: ['a', 'c'] }],
    sequence: { completed: 'c', next: null, unlocksNext: false },
  },
  {
    why: 'it was done while loading',
    changes: [{ ready: false, completedIds: ['a', 'b'] }, { ready: true }],
    sequence: { completed: 'b', next: 'c', unlocksNext: false },
  },
  {
    why: 'another level is shown',
    changes: [{ completedIds: ['a', 'b'] }, { scope: 'two' }, { scope: 'one' }],
    sequence: null,
  },
  {
    why: 'a release takes the node away',
    changes: [{ completedIds: ['a', 'b'] }, { completedIds: ['a'] }],
    sequence: null,
  },
])('knows what to celebrate when $why', ({ changes, sequence }) => {
  const { result, change } = showPath()
  for (const next of changes) change(next)
  expect(result.current.sequence).toEqual(sequence && { ...sequence, phase: 'locate' })
})
