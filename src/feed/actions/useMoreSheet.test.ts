// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useMoreSheet } from './useMoreSheet'

function setUp() {
  const events: string[] = []
  const onOverlayVisibilityChange = (shown: boolean) => events.push(shown ? 'shown' : 'gone')
  const { result: sheet, rerender } = renderHook(
    (props) => useMoreSheet({ ...props, onOverlayVisibilityChange }),
    { initialProps: { moreRequest: 3, menuActive: true } },
  )
  return { sheet, rerender, events, edit: () => void events.push('editor') }
}

it('drops a request that comes while the page is inactive', () => {
  const { sheet, rerender, events } = setUp()
  rerender({ moreRequest: 4, menuActive: false })
  expect(events).toEqual(['gone'])
  rerender({ moreRequest: 4, menuActive: true })
  expect(sheet.current.isOpen).toBe(false)
  rerender({ moreRequest: 5, menuActive: true })
  expect(sheet.current.isOpen).toBe(true)
})

it('runs what was asked for once, after it has left and before the clip goes on', () => {
  const { sheet, rerender, events, edit } = setUp()
  rerender({ moreRequest: 4, menuActive: true })
  act(() => sheet.current.closeThen(edit))
  act(() => sheet.current.closeThen(edit))
  expect(events).toEqual(['shown'])
  act(() => sheet.current.onClosed())
  expect(events).toEqual(['shown', 'editor', 'gone'])
})

it('drops what was asked for when the page is left meanwhile', () => {
  const { sheet, rerender, events, edit } = setUp()
  rerender({ moreRequest: 4, menuActive: true })
  act(() => sheet.current.closeThen(edit))
  rerender({ moreRequest: 4, menuActive: false })
  rerender({ moreRequest: 4, menuActive: true })
  act(() => sheet.current.onClosed())
  expect(events).toEqual(['shown', 'gone'])
})
