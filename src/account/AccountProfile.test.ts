import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AccountProfile } from './AccountProfile'

const reload = vi.fn<() => Promise<string | null>>()
const user = (updatedAt = 1) => ({ id: 'user_1', updatedAt, reload })
let profile: AccountProfile

beforeEach(() => {
  vi.useFakeTimers()
  reload.mockReset().mockResolvedValue('user_1')
  profile = new AccountProfile()
  profile.bind('a', user())
})
afterEach(() => void vi.useRealTimers())

it('reloads for the first screen, and then only after three minutes without one', async () => {
  await profile.resume('a')
  expect(reload).toHaveBeenCalledTimes(1)
  const awayFor = async (ms: number) => {
    profile.stop('a')
    await vi.advanceTimersByTimeAsync(ms)
    await profile.resume('a')
  }
  await awayFor(10_000)
  await awayFor(165_000) // 175 s since the screen was first left
  expect(reload).toHaveBeenCalledTimes(1)
  await awayFor(5_000)
  expect(reload).toHaveBeenCalledTimes(2)
})

it('reloads after a change of the learner, at once or when a screen comes back', async () => {
  profile.received('a')
  expect(profile.userSaved('a')).toBeUndefined()
  await profile.resume('a')
  expect(reload).toHaveBeenCalledTimes(1)
  await profile.userSaved('a')
  expect(reload).toHaveBeenCalledTimes(2)
  expect(profile.resume('a', true)).toBeUndefined()
})

it('takes a newer record for a reload', () => {
  profile.bind('a', user(2))
  expect(profile.resume('a')).toBeUndefined()
})

it('does nothing for another owner, and drops what was asked for one who has gone', async () => {
  await profile.reload('b')
  expect(profile.resume('b')).toBeUndefined()
  const before = profile.reload('a')
  profile.bind('b', user())
  await before
  expect(reload).not.toHaveBeenCalled()

  reload.mockImplementation(async () => {
    profile.bind('c', user())
    return 'user_2'
  })
  await expect(profile.reload('b')).resolves.toBeUndefined()
})

it('refuses the record of another account', async () => {
  reload.mockResolvedValue('user_2')
  await expect(profile.reload('a')).rejects.toThrow('Profile response belongs to another account.')
})
