import { expect, it } from 'vitest'
import { noteDeletion, proveAlive } from './deletionNote'

it('takes an account for alive only when it was asked after the deletion', async () => {
  const isNoted = await proveAlive(() => noteDeletion('user_1'))
  expect(isNoted).toBe(false)
  await proveAlive(async () => {})
  expect(await noteDeletion('user_1')).toBe(false)

  await proveAlive(() => noteDeletion('user_1'))
  expect(await noteDeletion('user_1')).toBe(true)
})
