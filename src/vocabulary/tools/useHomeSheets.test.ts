// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { useHomeSheets } from './useHomeSheets'

afterEach(cleanup)

const WORD = { id: 'idn_cat', word: '猫' } as StudyWord
/**
 * `pending` stays false, so `close` is never refused as busy.
 */
const NO_WRITES = { pending: () => false, clearError() {} }

it('does what was chosen though the second tap of a double one falls on the dimmed screen', () => {
  const { result } = renderHook(() => useHomeSheets(NO_WRITES))
  const chosen = vi.fn()
  // Entering from the detail sheet gives `close` a fallback that reopens it, which must lose to
  // `chosen`.
  act(() => result.current.addFromDetail(WORD))
  act(() => result.current.close(chosen))
  // Brings no follow-up, so the one already waiting has to survive.
  act(() => result.current.close())
  act(() => result.current.onClosed())
  expect(chosen).toHaveBeenCalledOnce()
  // Null also shows that the detail sheet was not reopened.
  expect(result.current.mode).toBeNull()
})
