// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { useStudyStack } from './useStudyStack'

afterEach(cleanup)

const MANAGER = { kind: 'manage' } as const
const PREVIEW = { kind: 'preview', book: { id: 'book', title: 'Book' } } as const

it('runs one transition at a time, until the awaited page has appeared', () => {
  const { result } = renderHook(useStudyStack)
  act(() => {
    const { push } = result.current
    expect([push(MANAGER), push(PREVIEW)]).toEqual([true, false])
  })
  act(() => result.current.onScreenEvent('home', 'appear'))
  act(() => result.current.pop())
  expect(result.current).toMatchObject({ transitioning: true, entries: [{ kind: 'manage' }] })

  act(() => result.current.onScreenEvent('1', 'appear'))
  act(() => result.current.pop())
  expect(result.current).toMatchObject({ transitioning: true, entries: [] })
  act(() => result.current.onScreenEvent('home', 'appear'))
  expect(result.current.transitioning).toBe(false)
})

it('waits no longer for a page that the platform has dismissed with the one below it', () => {
  const { result } = renderHook(useStudyStack)
  act(() => void result.current.push(MANAGER))
  act(() => result.current.onScreenEvent('1', 'appear'))
  act(() => void result.current.push(PREVIEW))
  act(() => result.current.dismiss('1'))
  expect(result.current).toMatchObject({ transitioning: false, entries: [] })
  act(() => expect(result.current.push(MANAGER)).toBe(true))
})
