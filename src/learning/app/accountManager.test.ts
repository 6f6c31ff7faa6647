/*
 * Grants the right to one account, binds that account anew and then another, and lets a microtask
 * pass before each look, because the right is withdrawn only then.
 */
import { expect, it } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { accountManager, setAccountManager } from './accountManager'

const signIn = (id: string) => bindAccessTokenProvider(() => 'token', id, `session of ${id}`, null)

it("keeps a manager's right with their session, and doesn't pass it to the next account", async () => {
  const unbind = signIn('manager')
  setAccountManager(true)
  unbind()
  signIn('manager')
  await Promise.resolve()
  expect(accountManager()).toBe(true)
  signIn('learner')
  await Promise.resolve()
  expect(accountManager()).toBe(false)
})
