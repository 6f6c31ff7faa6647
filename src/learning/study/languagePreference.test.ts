/*
 * Takes a language change from preparing through commit to sync, against a local application and
 * the device's own database. Each test runs with a new account and is signed out again afterwards.
 * Results are read back through languagePreferenceRead or with plain SQL, so the stored rows are
 * checked as well as the returned value. The failing cases separate what is refused while
 * preparing from what is refused on commit.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { refreshAccountData } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { languagePreferenceRead, prepareInterfaceLanguage } from './languagePreference'

const application = setUpApplication()
let account: TestAccount
/**
 * Does nothing until signIn has returned the real one, so afterEach can call it even when
 * createAccount fails.
 */
let signOut = () => {}

beforeEach(async () => {
  account = await application.control.createAccount()
  signOut = application.signIn(account)
})
afterEach(() => signOut())

const language = async () =>
  (await languagePreferenceRead(account.spaceId!).refresh()).effectiveSupportLanguage
const rows = (sql: string) => powerSyncDatabase.getAll<Record<string, unknown>>(sql)

it('changes the language of everything, and takes translations in the old one away', async () => {
  expect(await language()).toBe('en')
  // Gives the change an override to clear; otherwise the null expected below would prove nothing.
  await powerSyncDatabase.execute("UPDATE learning_spaces SET support_language_override = 'en'")
  await powerSyncDatabase.execute(
    "INSERT INTO cache_space_clip_materials (id, clip_id, material) VALUES ('m', 'c', '{}')",
  )
  for (const key of ['clip:c', 'window:c', 'course:c']) {
    await powerSyncDatabase.execute(
      'INSERT INTO content_cache_entries (id, key) VALUES (uuid(), ?)',
      [key],
    )
  }

  const change = prepareInterfaceLanguage(account.spaceId!, 'zh-Hant')
  expect(await language()).toBe('en') // prepared only
  const { result } = await change.commit()

  expect(result).toEqual({ effectiveSupportLanguage: 'zh-Hant' })
  expect(await language()).toBe('zh-Hant')
  expect(await rows('SELECT support_language_override FROM learning_spaces')).toEqual([
    { support_language_override: null },
  ])
  expect(await rows('SELECT id FROM cache_space_clip_materials')).toEqual([])
  // Of the three keys written above, clip:c and window:c must be gone, while course:c stays.
  expect(await rows("SELECT key FROM content_cache_entries WHERE key LIKE '%:c'")).toEqual([
    { key: 'course:c' },
  ])

  // The server takes the change, too, and doesn't send the old language back.
  await refreshAccountData()
  // This is PowerSync's upload queue: no rows means that no local write is still waiting to be
  // sent.
  expect(await rows('SELECT id FROM ps_crud')).toEqual([])
  expect(await language()).toBe('zh-Hant')
})

// The spaces are functions because account isn't assigned yet when this table is built.
it.each([
  { why: 'nobody offers the language', space: () => account.spaceId!, tag: 'ko' },
  { why: 'the space is none', space: () => 'clp_1', tag: 'en' },
])('refuses at once when $why', ({ space, tag }) => {
  expect(() => prepareInterfaceLanguage(space(), tag)).toThrow(
    expect.objectContaining({ fault: expect.objectContaining({ recovery: 'change-input' }) }),
  )
})

it('refuses for good a space of another learner', async () => {
  // Reading first brings the account's rows to the device, so that the UPDATE has a space to
  // change.
  await language()
  await powerSyncDatabase.execute("UPDATE learning_spaces SET user_id = 'somebody else'")
  // Preparing succeeds here, because the owners are compared on commit.
  const change = prepareInterfaceLanguage(account.spaceId!, 'zh-CN')
  await expect(change.commit()).rejects.toMatchObject({
    fault: { code: 'learning-preferences-owner-mismatch' },
  })
  await expect(language()).rejects.toMatchObject({
    fault: { code: 'learning-preferences-unavailable' },
  })
})
