import { afterEach, expect, it } from 'vitest'
import { extendReplica } from '@/lib/replica/replicaExtensions'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { clearUserData, signOutPreservingUserData } from '@/lib/replica/accountSync'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { accountDictionary } from './accountDatabase'

extendReplica(accountDictionary)
let unbind = () => {}
const signIn = (account: string) => {
  unbind = bindAccessTokenProvider(() => null, account, 'session', null)
}
afterEach(() => signOutPreservingUserData(async () => unbind()))

it('is one file for all accounts, on each of their connections', async () => {
  signIn('first')
  await initializeUserData()
  await powerSyncDatabase.execute('CREATE TABLE dictionary.cache_study_entries (id TEXT)')
  await powerSyncDatabase.execute("INSERT INTO cache_study_entries VALUES ('neko')")
  signIn('second')
  await initializeUserData()
  const read = () =>
    powerSyncDatabase.readTransaction((tx) => tx.getAll('SELECT id FROM cache_study_entries'))
  expect(await Promise.all([read(), read()])).toEqual([[{ id: 'neko' }], [{ id: 'neko' }]])

  await clearUserData()
  await initializeUserData()
  expect(await read()).toHaveLength(1)
})

it('keeps accounts closed when a later version has changed it', async () => {
  signIn('first')
  await initializeUserData()
  await powerSyncDatabase.execute('PRAGMA dictionary.user_version = 2')
  signIn('third')
  await expect(initializeUserData()).rejects.toThrow('Unsupported dictionary cache schema.')
  await clearUserData()
})
