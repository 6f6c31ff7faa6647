// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { AccountProfile } from '@/account/AccountProfile'
import { useProfileWatch } from './useProfileRefresh'

afterEach(() => vi.useRealTimers())

it('reloads once for a sign-in, and again only after three minutes out of view', async () => {
  vi.useFakeTimers()
  const reload = vi.fn(async () => 'user')
  const profile = new AccountProfile()
  profile.bind('owner', { id: 'user', updatedAt: 1, reload })
  const { rerender } = renderHook((watched) => useProfileWatch(profile, 'owner', { watched }), {
    initialProps: true,
  })
  const reloadsAfterAbsence = async (minutes: number) => {
    await act(() => vi.advanceTimersByTimeAsync(0))
    rerender(false)
    vi.advanceTimersByTime(minutes * 60_000)
    await act(async () => rerender(true))
    return reload.mock.calls.length
  }
  expect(await reloadsAfterAbsence(2)).toBe(1)
  expect(await reloadsAfterAbsence(3)).toBe(2)
})
