// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useRecallRequest } from './useRecallRequest'

it('keeps a review that is under way, and begins another once it is completed', () => {
  const { result } = renderHook(() => useRecallRequest(null))
  act(() => result.current.beginRecall(5))
  const first = result.current.recall.request!
  // The request for 9 is dropped, since the one for 5 isn't completed.
  act(() => result.current.beginRecall(9))
  act(() => result.current.recall.markCompleted(first.id))
  // Completing sets a flag beside the request, so the same object is still there to show results
  // for.
  expect(result.current.recall.request).toBe(first)

  act(() => result.current.beginRecall(null))
  expect(result.current.recall.request).toEqual({
    id: expect.not.stringMatching(first.id),
    limit: null,
  })
})
