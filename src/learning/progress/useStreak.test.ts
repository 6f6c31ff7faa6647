// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { readFeedState } from './feedState'
import { eventually, setUpLearners } from './learner.fixture'
import { useStreak } from './useStreak'

const learners = setUpLearners()

it('has a streak day to tell of until that day is dismissed, and not again after an earlier one', async () => {
  const { userId, space, atEnd } = await learners.signIn()
  // With today as its only day, the streak has length 1 and includes today, which is what makes it
  // pending.
  const json = { ...(await readFeedState(space)), streak: [new Date().toISOString()] }
  learners.control.plan({ path: '*/feed-state', status: 200, json })
  // Reads made before the planned answer are marked stale, so that the hook gets the new one.
  await getSessionQueryClient().invalidateQueries()
  const { result, unmount } = renderHook(() => useStreak(userId, space))
  atEnd(unmount)
  await eventually(() =>
    expect(result.current).toMatchObject({ pending: true, data: { current: 1 } }),
  )

  act(() => result.current.dismiss())
  await eventually(() => expect(result.current.pending).toBe(false))
  // An earlier day must not move the mark back.
  act(() => result.current.dismiss('2020-01-01'))
  // This day doesn't exist in the calendar; trying to mark it must neither bring the notice back
  // nor show as an error.
  act(() => result.current.dismiss('2020-02-30'))
  // After a fresh read of both sources, the result no longer rests on what the hook held before.
  await act(async () => result.current.retry())
  expect(result.current).toMatchObject({ pending: false, error: false })
})
