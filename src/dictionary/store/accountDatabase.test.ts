import { writeFileSync } from 'node:fs'
import Database from 'better-sqlite3'
import { afterEach, expect, it } from 'vitest'
import { dictionaryEntry } from '../../../local-services/content/dictionaryEntry.ts'
import { madeUpUuid, sampleWord } from '../../../local-services/signedInLearner.ts'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { clearUserData, signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { extendReplica } from '@/lib/replica/replicaExtensions'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { attachedFiles } from '@/platform/attached-files'
import { accountDictionary, migrateAccountDictionary } from './accountDatabase'
import { dictionaryEntryRow } from './dictionaryEntryRow'
import { dictionaryCachePath } from './dictionaryFile'
import { dictionaryTables } from './dictionarySchema'
import { LEGACY_FILE } from './legacyDictionary'
import { writeStudyEntries } from './writeStudyEntries'

extendReplica(accountDictionary)
const cat = dictionaryEntry(sampleWord('猫'), 'en')
let unbind = () => {}
const open = (account: string) => {
  unbind = bindAccessTokenProvider(() => null, account, 'session', null)
  return initializeUserData()
}
const close = () => signOutPreservingUserData(async () => unbind())
const count = async (from: string) =>
  (await powerSyncDatabase.get<{ rows: number }>(`SELECT count(*) AS rows FROM ${from}`)).rows
const storeCat = () =>
  powerSyncDatabase.writeTransaction((tx) => writeStudyEntries(tx, [cat], 'en'))

afterEach(async () => {
  await close()
  const cache = (await dictionaryCachePath()).split('/documents/')[1]!
  for (const file of [cache, LEGACY_FILE]) await attachedFiles.remove(file, { attachedTo: '' })
})

it('is one file for all accounts, on each of their connections', async () => {
  await open('first')
  await storeCat()
  await open('second')
  const read = () =>
    powerSyncDatabase.readTransaction((tx) => tx.getAll('SELECT word FROM cache_study_entries'))
  expect(await Promise.all([read(), read()])).toEqual([[{ word: '猫' }], [{ word: '猫' }]])

  await clearUserData()
  await initializeUserData()
  expect(await read()).toHaveLength(1)
})

it('keeps accounts closed when a later version has changed it', async () => {
  await open('first')
  await powerSyncDatabase.execute('PRAGMA dictionary.user_version = 2')
  await expect(open('third')).rejects.toThrow('Unsupported dictionary cache schema.')
})

it.each([
  { part: 'header', from: 0 },
  { part: 'list of tables', from: 100 },
  { part: 'table of words', from: 0, table: 'cache_study_entries' },
])('is made anew when its $part is damaged', async ({ from, table }) => {
  await open('first')
  await storeCat()
  await close()
  const path = await dictionaryCachePath()
  const file = new Database(path)
  const bytes = file.serialize()
  const rootPage = file.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck()
  const page = table ? (rootPage.get(table) as number) : 1
  file.close()
  writeFileSync(path, bytes.fill(0xee, 4096 * (page - 1) + from, 4096 * page))

  await open('first')
  if (table) {
    await expect(count(`${table} NOT INDEXED`)).rejects.toThrow('malformed') // which the next start remembers
    await close()
    await open('first')
  }
  expect(await count('cache_study_entries')).toBe(0)
  expect(await storeCat()).toEqual([cat.id])
})

/** Words 0 to 249 were fetched one by one. 300 is in an installed book, 301 and 302 in none. */
async function writeLegacyFile() {
  const legacy = new Database(await attachedFiles.nameOf(LEGACY_FILE))
  for (const statement of dictionaryTables) legacy.exec(statement.replace('dictionary.', ''))
  const insert = legacy.prepare(`INSERT INTO cache_study_entries VALUES (${Array(14).fill('?')})`)
  legacy.transaction(() => {
    for (const number of [...Array(250).keys(), 300, 301, 302]) {
      const { row } = dictionaryEntryRow(
        { ...cat, id: madeUpUuid(number) },
        'en',
        number < 300 ? null : 'r1',
      )
      insert.run(Object.values(row))
    }
  })()
  legacy.exec(`INSERT INTO cache_study_members VALUES ('m', 'book', 'en', '${madeUpUuid(300)}')`)
  return legacy
}

it('takes over from the dictionary of earlier versions what the device and the account use', async () => {
  ;(await writeLegacyFile()).close()
  await open('fourth')
  expect(await count('cache_study_entries WHERE package_revision IS NULL')).toBe(251)
  expect(await count("dictionary_search_fts('a00732b')")).toBe(251)

  await powerSyncDatabase.execute(
    "INSERT INTO vocabulary_saves (id, identity_id) VALUES ('s', ?)",
    [madeUpUuid(301)],
  )
  await migrateAccountDictionary(powerSyncDatabase, () => {})
  expect(await count('cache_study_entries')).toBe(251) // once for each account
  await powerSyncDatabase.execute('DELETE FROM content_cache_entries')
  await migrateAccountDictionary(powerSyncDatabase, () => {})
  expect(await count('cache_study_entries')).toBe(252)
})

it('stays new when making it fails half-way', async () => {
  const legacy = await writeLegacyFile()
  legacy.exec('DROP TABLE cache_study_entries').close()
  await expect(open('fifth')).rejects.toThrow('no such table')
  const file = new Database(await dictionaryCachePath())
  expect(file.prepare('SELECT name FROM sqlite_master').all()).toEqual([])
  expect(file.pragma('user_version', { simple: true })).toBe(0)
  file.close()
})
