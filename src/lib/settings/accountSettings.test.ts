/*
 * Follows account settings from the device to a local test server and back, with a new account for
 * every test. The tests compare three places: the setting's own snapshot, the rows of the local
 * replica and the rows of the server. Failures are planned on the server's paths, so that a write
 * can be held back or refused at will. The later groups cover the value kept by an older version
 * and the commands that write the rows.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { accountBackupRead } from '@/lib/actions/accountBackup'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { refreshAccountData, signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { keyValue } from '@/platform/key-value'
import { accountSetting, type SettingEdit } from './accountSettings'
import { resourceImports, resourceWrite, resourceWrites } from './resourceCommands'
import { resourceEdits } from './resourceEdits'

const speed = {
  key: 'playback.speed',
  defaultValue: 1,
  decode(value: unknown) {
    if (typeof value !== 'number') throw new Error('Not a speed.')
    return value
  },
}
const LEGACY_KEY = 'old.speed'
/**
 * The path pattern on which tests plan failures, so that writes stay local or are refused.
 */
const UPLOADS = '/v1/state/*'

const application = setUpApplication()
let account: TestAccount
let unbind = () => {}

beforeEach(async () => {
  account = await application.control.createAccount()
  unbind = application.signIn(account)
})
afterEach(async () => {
  // Planned failures are lifted first, or they would still be in force while signing out.
  application.control.clearPlans()
  await signOutPreservingUserData(async () => unbind())
})

const serverRows = () => application.control.rows.list(account.accountId, 'account_settings')
const localRows = () =>
  powerSyncDatabase.getAll('SELECT key, value, deleted, import_only FROM account_settings')

describe('an account setting', () => {
  it('travels to the server, and comes from there', async () => {
    const setting = accountSetting(speed)
    expect(await setting.get()).toBe(1)
    expect(setting.snapshot().origin).toBe('default')

    const receipt = await setting.set(1.5).cloud.confirm()
    expect(receipt.evidence.kind).toBe('operation-receipt')
    expect(setting.snapshot()).toMatchObject({ data: { value: 1.5 }, origin: 'stored' })
    const [row] = serverRows()
    expect(row).toMatchObject({ key: 'playback.speed', value: '1.5', deleted: 0, import_only: 0 })

    // Changes the row on the server directly, as a write from another device would. The setting
    // sees 0.75 only after the download.
    application.control.rows.put(account.accountId, 'account_settings', { ...row!, value: '0.75' })
    await refreshAccountData()
    expect(await setting.refresh()).toBe(0.75)

    await setting.reset().commit()
    expect(await setting.refresh()).toBe(1)
    // A reset keeps the row and marks it deleted, so that the reset itself can travel to other
    // devices.
    expect(await localRows()).toEqual([
      { key: 'playback.speed', value: 'null', deleted: 1, import_only: 0 },
    ])
  })

  it('keeps two writes of one turn in their order', async () => {
    const setting = accountSetting(speed)
    await setting.get()
    // Both writes start without waiting for each other. The later one must win, so '3' is what
    // remains.
    await Promise.all([setting.set(2).commit(), setting.set(3).cloud.confirm()])
    expect(await localRows()).toMatchObject([{ value: '3' }])
  })

  it('forgets a refusal once the server has confirmed a later write of the same setting', async () => {
    const setting = accountSetting(speed)
    // Two counts of the same thing: the writes still pending, and what the account backup reports
    // as pending.
    const unconfirmed = async () => [
      (await resourceWrites.pending().refresh()).length,
      (await accountBackupRead().refresh()).pending,
    ]
    await setting.get()
    // `plan` returns a function that ends the plan. Status 422 is a refusal, unlike the 503 used
    // elsewhere, after which the write stays on its way.
    const recover = application.control.plan({ path: UPLOADS, status: 422, times: 99 })
    await expect(setting.set(2).cloud.confirm()).rejects.toThrow()
    recover()
    // A confirmed write under another key must not clear the refusal, so both counts are still 1
    // afterwards.
    await accountSetting({ ...speed, key: 'other' })
      .set(1)
      .cloud.confirm()
    expect(await unconfirmed()).toEqual([1, 1])

    await setting.set(3).cloud.confirm()
    expect(await unconfirmed()).toEqual([0, 0])
    // Signing out and in again shows that the refusal is gone for good and not just from the
    // memory of one session.
    await signOutPreservingUserData(async () => unbind())
    unbind = application.signIn(account)
    expect(await unconfirmed()).toEqual([0, 0])
  })

  it('never passes off the default for a value that it could not load', async () => {
    // Without a token nothing can be downloaded, so a missing row doesn't mean that the setting
    // was never made. The read has to fail instead of answering 1.
    application.control.plan({ path: '/v1/sync/token', status: 503, times: 99 })
    await expect(accountSetting(speed).get()).rejects.toMatchObject({
      fault: { recovery: 'retry' },
    })
  })

  it('shows the newest edit while that is on its way', async () => {
    const setting = accountSetting(speed)
    await setting.get()
    // Holds back the uploads, so that the writes of 2 and 3 are both still pending when the edit
    // is chosen.
    application.control.plan({ path: UPLOADS, status: 503, times: 99 })
    await setting.set(2).commit()
    const last = setting.set(3)
    await last.commit()
    const edits = resourceEdits<never, SettingEdit<number>>(setting)!
    const shown = edits.select(await edits.source.get({ freshness: 'source-current' }))
    expect(shown).toMatchObject({ value: 3, operation: { id: last.id } })
  })

  it('refuses what its decoder refuses, and what is too long', async () => {
    const invalid = expect.objectContaining({
      fault: expect.objectContaining({ code: 'invalid-account-resource' }),
    })
    // The refusal is thrown by `set` itself, before there is an operation to wait for.
    expect(() => accountSetting(speed).set('fast' as never)).toThrow(invalid)
    const text = accountSetting({ key: 'text', defaultValue: '', decode: String })
    // Each 'あ' takes 3 bytes in UTF-8: 5460 × 3 + 2 = 16382, and the two quotes of the JSON text
    // make 16384. One more 'a' is too much.
    const longest = 'あ'.repeat(5460) + 'aa' // 16384 bytes with its quotes
    expect(text.set(longest).id).toBeTruthy()
    expect(() => text.set(`${longest}a`)).toThrow(invalid)
  })

  it('needs an account', () => {
    unbind()
    expect(() => accountSetting(speed)).toThrow(AccountStateUnavailableError)
    // Signs in again, so that the clean-up after the test finds a session to end.
    unbind = application.signIn(account)
  })
})

describe('a value that an older version kept on the device', () => {
  // Stored as JSON text, the form in which the read parses an older copy.
  beforeEach(() => keyValue.setItem(LEGACY_KEY, '1.25'))
  const legacySetting = () => accountSetting(speed, () => LEGACY_KEY)

  it('moves to the account, and leaves the device only once the server has it', async () => {
    const reconnect = application.control.plan({ path: UPLOADS, status: 503, times: 99 })
    const setting = legacySetting()
    expect(await setting.get()).toBe(1.25)
    // The import writes a seed, recognisable by `import_only`, and the copy remains as long as the
    // upload fails.
    expect(await localRows()).toMatchObject([{ value: '1.25', import_only: 1 }])
    expect(await setting.refresh()).toBe(1.25)
    expect(await keyValue.getItem(LEGACY_KEY)).toBe('1.25')
    reconnect()
    await expect
      .poll(async () => {
        // A failed synchronisation is swallowed so that polling goes on. The read after it is what
        // removes the copy.
        await refreshAccountData().catch(() => {})
        await setting.refresh()
        return keyValue.getItem(LEGACY_KEY)
      })
      .toBeNull()
    expect(serverRows()).toMatchObject([{ value: '1.25', import_only: 1 }])
  })

  it('gives way to what the account has already', async () => {
    // The account holds 2 before the older 1.25 is looked at, so the copy must not replace it.
    await accountSetting(speed).set(2).cloud.confirm()
    expect(await legacySetting().refresh()).toBe(2)
  })
})

describe('the commands behind settings', () => {
  // `resourceWrite` makes a write that only seeds. Switching `onlyAbsent` off turns it into an
  // ordinary one.
  const written = { ...resourceWrite('a', '1'), onlyAbsent: false }

  it('seed only what is missing, and a write ends the seed', async () => {
    await initializeUserData()
    await resourceWrites(resourceWrite('a', '1'))
    // The row exists by now, so this second seed has no effect and '1' stays.
    await resourceWrites(resourceWrite('a', '2'))
    expect(await localRows()).toEqual([{ key: 'a', value: '1', deleted: 0, import_only: 1 }])
    // An ordinary write replaces the value and clears `import_only`, after which the row is no
    // longer a seed.
    await resourceWrites({ ...written, payload: '3' })
    expect(await localRows()).toEqual([{ key: 'a', value: '3', deleted: 0, import_only: 0 }])
  })

  it('import fields only from the source as it was read', async () => {
    await initializeUserData()
    await resourceWrites({ ...written, key: 'source' })
    const items = [resourceWrite('field', '1')]
    // `source: null` claims that the source had no row, but it has one with '1'. The import does
    // nothing, and one row remains.
    await resourceImports({ sourceKey: 'source', source: null, items })
    expect(await localRows()).toHaveLength(1)
    // Now the claim matches the row, so 'field' is added as the second one.
    await resourceImports({ sourceKey: 'source', source: { value: '1', deleted: 0 }, items })
    expect(await localRows()).toHaveLength(2)
  })

  const source = { sourceKey: 'source', source: null }
  // Each case breaks one rule: a key with a capital, a time that is no date, a payload that is no
  // JSON, an empty import, an item that isn't a seed, and an item that writes to its own source.
  it.each([
    { command: resourceWrites, input: { ...written, key: 'Upper' }, says: 'resource write' },
    { command: resourceWrites, input: { ...written, recordedAt: 'soon' }, says: 'resource write' },
    { command: resourceWrites, input: { ...written, payload: '{' }, says: 'JSON' },
    { command: resourceImports, input: { ...source, items: [] }, says: 'resource import' },
    { command: resourceImports, input: { ...source, items: [written] }, says: 'only seed' },
    {
      command: resourceImports,
      input: { ...source, items: [resourceWrite('source', '1')] },
      says: 'only seed',
    },
  ])('refuse $input', ({ command, input, says }) => {
    // `prepare` checks the input at once, so a bad command is refused before it is ever run.
    expect(() => command.prepare(input)).toThrow(says)
  })
})
