/*
 * Checks settings from the outside: reading, writing, resetting and taking over older values,
 * first for the device and then for a signed-in account. The tests share one database, so each
 * setting gets a key of its own where leftovers would matter. Account settings need a session,
 * which the hooks open and close around each test. `values` looks past the settings into the table
 * itself, to show which rows are left.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { deviceResourceBinding } from '@/lib/state/deviceResourceBinding'
import { keyValue } from '@/platform/key-value'
import { accountDeviceSetting, clearAccountDeviceData, deviceSetting } from './deviceSettings'

const theme = (key: string) => ({
  key,
  defaultValue: 'light',
  // Throws on anything but the two words, which lets the tests tell a refused value from one that
  // falls back to the default.
  decode(value: unknown) {
    if (value !== 'light' && value !== 'dark') throw new Error('No such theme.')
    return value as 'light' | 'dark'
  },
})
const values = async () =>
  (
    await (
      await getDeviceDatabase()
    ).getAll<{ id: string }>('SELECT id FROM local_device_values ORDER BY id')
  ).map(({ id }) => id)

describe('a setting of the device', () => {
  it('reads its default, what is stored, and its default again after a reset', async () => {
    const setting = deviceSetting(theme('theme'))
    expect(await setting.get()).toBe('light')
    expect(setting.snapshot()).toMatchObject({ origin: 'default', completeness: 'local' })

    await setting.set('dark').commit()
    // The snapshot shows the new value without another read; the refresh after it confirms that
    // the database agrees.
    expect(setting.snapshot()).toMatchObject({ data: { value: 'dark' }, origin: 'stored' })
    expect(await setting.refresh()).toBe('dark')

    await setting.reset().commit()
    expect(await setting.refresh()).toBe('light')
    expect(setting.snapshot().origin).toBe('default')
  })

  it('commits writes in the order in which they were asked for, each one once', async () => {
    // Both writes are prepared before either is committed. They share a resource and so run in
    // turn, which makes 'light' the last word.
    const setting = deviceSetting(theme('ordered'))
    const first = setting.set('dark')
    const second = setting.set('light')
    const [one, again] = await Promise.all([first.commit(), first.commit(), second.commit()])
    // Committing the same operation twice gives the same receipt object, so the value was written
    // once.
    expect(again).toBe(one)
    expect(await setting.refresh()).toBe('light')
  })

  it('is read although a write overtakes the first read', async () => {
    const setting = deviceSetting(theme('overtaken'))
    const reading = setting.get()
    await setting.set('dark').commit()
    // Either answer is right, depending on which of the two came first. What counts is that the
    // read doesn't fail.
    expect(['light', 'dark']).toContain(await reading)
  })

  it('takes over what an older version kept, in its own words', async () => {
    await keyValue.setItem('old', 'night')
    // Translates the old word before the setting's own decoder sees it: 'night' becomes 'dark',
    // which is then accepted and stored.
    const decodeLegacy = (item: string) => (item === 'night' ? 'dark' : 'light')
    expect(await deviceSetting(theme('legacy'), 'old', decodeLegacy).get()).toBe('dark')
    expect(await keyValue.getItem('old')).toBeNull()
  })

  it.each([
    { why: 'its text makes no sense', decodeLegacy: undefined },
    { why: 'its words mean nothing', decodeLegacy: (item: string) => item },
  ])('leaves an older value where it is when $why', async ({ why, decodeLegacy }) => {
    await keyValue.setItem('broken', 'night')
    await expect(deviceSetting(theme(why), 'broken', decodeLegacy).get()).rejects.toMatchObject({
      fault: { code: 'invalid-device-resource-data', recovery: 'reconcile' },
    })
    expect(await keyValue.getItem('broken')).toBe('night')
  })

  it('refuses a value that its decoder refuses', () => {
    // Thrown by `set` itself, before there is an operation to commit. The cast gets the wrong word
    // past the type check.
    expect(() => deviceSetting(theme('refused')).set('pink' as 'dark')).toThrow(
      expect.objectContaining({
        fault: expect.objectContaining({
          code: 'invalid-device-resource',
          message: 'No such theme.',
        }),
      }),
    )
  })

  it('can be changed by device actions', () => {
    expect(deviceResourceBinding(deviceSetting(theme('bound'))).resource).toBe('bound')
  })
})

describe('a setting of an account', () => {
  let signOut = () => {}
  const signIn = (account: string) => {
    // Replaced at each sign-in, so the hook after the test ends the session that was opened last.
    signOut = bindAccessTokenProvider(() => 'token', account, 'session', null)
  }
  beforeEach(() => signIn('user_1'))
  afterEach(() => signOut())

  it('needs the account to be signed in', () => {
    // 'user_1' is signed in here. Asking for another account fails at once, not at the first read.
    expect(() => accountDeviceSetting('user_2', theme('x'))).toThrow(AccountStateUnavailableError)
  })

  it('ends with the session, and is found again by the next', async () => {
    const setting = accountDeviceSetting('user_1', theme('kept'))
    await setting.set('dark').commit()
    signOut()
    // Reading rejects with a fault while `reset` throws directly, since it has to prepare an
    // operation under a lease that has ended.
    await expect(setting.get()).rejects.toMatchObject({ fault: { category: 'session-ended' } })
    expect(() => setting.reset()).toThrow()
    expect(setting.snapshot().availability).toBe('closed')

    signIn('user_1')
    // A new session needs a new setting object, as the old one stays closed. The value itself
    // outlived the session in the database.
    expect(await accountDeviceSetting('user_1', theme('kept')).get()).toBe('dark')
  })

  it('is cleared without touching accounts with a similar name', async () => {
    // The names are near misses: an underscore in an SQL LIKE pattern matches any character, so
    // 'user_1' would also match 'userX1', and 'user_12' merely begins with it.
    for (const account of ['user_1', 'userX1', 'user_12']) {
      signIn(account)
      await accountDeviceSetting(account, theme('cleared')).set('dark').commit()
    }
    // By now 'user_12' is signed in, so clearing an account's data doesn't need that account's
    // session.
    await clearAccountDeviceData('user_1')
    // Ids of account values are JSON arrays and start with a bracket, which leaves out the device
    // settings of earlier tests. What the previous test kept for 'user_1' has to be gone as well.
    expect((await values()).filter((id) => id.startsWith('['))).toEqual([
      '["account-device","userX1","cleared"]',
      '["account-device","user_12","cleared"]',
    ])
  })
})
