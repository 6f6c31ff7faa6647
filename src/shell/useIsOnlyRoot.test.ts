// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useIsOnlyRoot } from './useIsOnlyRoot'

it('lets new screens wait until the old ones have gone', () => {
  const old = renderHook(useIsOnlyRoot)
  const made = renderHook(useIsOnlyRoot)
  expect([old.result.current, made.result.current]).toEqual([true, false])
  old.unmount()
  expect(made.result.current).toBe(true)
})
