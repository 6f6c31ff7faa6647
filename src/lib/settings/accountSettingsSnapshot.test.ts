/*
 * Runs the account settings snapshot against the local application from setUpApplication, with a
 * new account signed in before each test and signed out after it. The tests read through
 * readAccountSettings, which prefers what memory or the device holds, or through refetch, which
 * sets staleTime to 0 so that cached data never spares the request.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { createSessionQueryClient, getSessionQueryClient } from '@/lib/query/accountSession'
import { accountSettingsSnapshotQuery, readAccountSettings } from './accountSettingsSnapshot'

const application = setUpApplication()
let account: TestAccount
let signOut = () => {}
beforeEach(async () => {
  account = await application.control.createAccount()
  signOut = application.signIn(account)
})
afterEach(() => signOut())

const addSetting = () =>
  application.control.rows.put(account.accountId, 'account_settings', {
    id: 'a',
    key: 'a',
    value: '1',
    deleted: 0,
  })
const refetch = () =>
  getSessionQueryClient().fetchQuery({ ...accountSettingsSnapshotQuery(), staleTime: 0 })

it('is known at once after a restart, also without a network', async () => {
  addSetting()
  const snapshot = await readAccountSettings()
  expect(snapshot.values).toHaveLength(1)
  expect(snapshot).not.toHaveProperty('confirmedThrough')

  createSessionQueryClient() // a new run: nothing is left in memory
  // With memory empty and the endpoint failing, the equal result can only come from device
  // storage. The refresh still starts in the background, but its failure is swallowed because a
  // snapshot was known.
  application.control.plan({ path: '/v1/me/settings', status: 503, times: 9 })
  expect(await readAccountSettings()).toEqual(snapshot)
})

it('stays as it is when the server has nothing newer, and follows what it has', async () => {
  const first = await readAccountSettings()
  expect(await refetch()).toEqual(first)
  addSetting()
  expect((await refetch()).values).toHaveLength(1)
})

it('fails when nothing is known and nothing can be asked', async () => {
  // A new account has no stored snapshot, so readAccountSettings returns the request itself and
  // the caller sees its error.
  application.control.plan({ path: '/v1/me/settings', status: 422, times: 9 })
  await expect(readAccountSettings()).rejects.toMatchObject({ status: 422 })
})
