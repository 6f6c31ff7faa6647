/*
 * Checks how one combined setting is split into independent fields, against a locally run
 * application with a new account for every test. Each test first puts a value into the combined
 * setting, into the older copy on the device, or into neither, and then reads the fields through
 * `player`. The order matters: the take-over happens during a read, so the source has to be in
 * place before it. The last cases need no stored value, as a bad definition is refused when it is
 * made.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { keyValue } from '@/platform/key-value'
import { accountSettingFields } from './accountSettingFields'
import { accountSetting } from './accountSettings'

const LEGACY_KEY = 'old.player'
const number = (key: string, defaultValue: number) => ({
  key,
  defaultValue,
  decode(value: unknown) {
    if (typeof value !== 'number') throw new Error('Not a number.')
    return value
  },
})
/**
 * This decoder checks nothing, so a senseless part gets through here and is first noticed by the
 * decoder of its field.
 */
const combined = {
  key: 'player',
  decode: (value: unknown) => value as Record<string, unknown> | null,
}
const legacyKey = () => LEGACY_KEY
const definitions = { speed: number('player.speed', 1), volume: number('player.volume', 5) }
const player = accountSettingFields<{ speed: number; volume: number }>(
  { ...combined, legacyKey },
  definitions,
)
/**
 * Bound anew at each call, because a setting belongs to the session in which it was made.
 */
const combinedSetting = () => accountSetting({ ...combined, defaultValue: null })

const application = setUpApplication()
let account: TestAccount
let unbind = () => {}
beforeEach(async () => {
  account = await application.control.createAccount()
  unbind = application.signIn(account)
  // The older copy lies on the device and not in the account, so a new account alone would not get
  // rid of it.
  await keyValue.removeItem(LEGACY_KEY)
})
afterEach(() => signOutPreservingUserData(async () => unbind()))

it('reads defaults where there was never a combined value', async () => {
  expect(await player.read().get()).toEqual({ speed: 1, volume: 5 })
})

it('takes the combined value apart once, and then lets each field go its own way', async () => {
  await combinedSetting().set({ speed: 2, volume: 3 }).commit()
  const { speed } = player()
  expect(await player.read().get()).toEqual({ speed: 2, volume: 3 })
  await speed.set(4).commit()
  // Comes after the take-over and must change nothing: speed stays at its own 4, volume at the 3
  // taken over before.
  await combinedSetting().set({ speed: 9, volume: 9 }).commit()
  expect(await player.read().refresh()).toEqual({ speed: 4, volume: 3 })
})

it('gives every field its default when the combined value was reset', async () => {
  // A reset counts as an answer of the account. The older copy with 2 and 2 is therefore passed
  // over, and the defaults 1 and 5 appear.
  await combinedSetting().reset().commit()
  await keyValue.setItem(LEGACY_KEY, '{"speed":2,"volume":2}')
  expect(await player.read().get()).toEqual({ speed: 1, volume: 5 })
})

it('takes over an older copy, and removes it when the server has the fields', async () => {
  await keyValue.setItem(LEGACY_KEY, '{"speed":2,"volume":3}')
  expect(await player.read().get()).toEqual({ speed: 2, volume: 3 })
  const { speed, volume } = player()
  await Promise.all([speed.set(2).cloud.confirm(), volume.set(3).cloud.confirm()])
  // Removal happens in the course of a read, so every poll has to read again before it looks at
  // the device.
  const copyAfterRead = async () => {
    await speed.refresh()
    return keyValue.getItem(LEGACY_KEY)
  }
  await expect.poll(copyAfterRead, { interval: 200 }).toBeNull()
})

it('says so when the combined value makes no sense', async () => {
  // 'fast' is accepted by the combined setting and then refused by the number decoder of `speed`.
  await combinedSetting().set({ speed: 'fast' }).commit()
  await expect(player().speed.get()).rejects.toMatchObject({
    fault: { code: 'invalid-resource-import-source', recovery: 'reconcile' },
  })
})

// Shared keys would make two fields overwrite each other, and a field under the key 'player' would
// overwrite its own source.
it.each([
  { why: 'there are no fields', fields: {} },
  { why: 'two have one key', fields: { a: number('a', 1), b: number('a', 1) } },
  { why: 'one has the key of the source', fields: { a: number('player', 1) } },
])('refuses a definition when $why', ({ fields }) => {
  expect(() => accountSettingFields(combined, fields)).toThrow('Invalid independent')
})
