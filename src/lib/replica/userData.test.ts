/*
 * Takes the local data of an account through its life on a device: opening, switching accounts,
 * repair, adoption, clearing and trimming. The tests work on real database files in a temporary
 * folder and sign in with accounts of a local application. Most sign in, call `initializeUserData`
 * and then read through `powerSyncDatabase`, which follows the current account. What passes from
 * one opening to the next lies in the folder and in the key-value store, so signing out and in
 * again stands for a restart.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { registerLanguageOptions } from '@/i18n/languages'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { markFirstFrame } from '@/lib/startup/startupMilestones'
import { keyValue } from '@/platform/key-value'
import type { SqlDatabase } from '@/platform/sql/contract'
import { accountFile, openAccountDatabase, SHARED_FILE, userDataPrefix } from './accountFiles'
import {
  clearUserData,
  setAccountSyncActive,
  signOutPreservingUserData,
} from '@/lib/account-sync/accountSync'
import { appSyncSchema } from './schema'
import { decodePublicUuid } from './decodePublicUuid'
import { pushAccountOperation } from './pushAccountOperation'
import { initializeUserData, powerSyncDatabase } from './userData'

const NOT_READY = 'Initialize the current account before accessing learning data.'
const PREVIEW = 'app-state:preview:api.pelto.test:pk_test_abc'
/**
 * Holds the `userId` of the account that has the shared file. An account that comes second gets a
 * file named after itself.
 */
const ownerKey = `${userDataPrefix}:owner`

const application = setUpApplication()
let folder: string
/**
 * Does nothing until a sign-in replaces it, so the clean-up also works after a test that never
 * signs in.
 */
let unbind = () => {}

// Each test has a new device: no files, no keys.
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'pelto-device-'))
  process.env.PELTO_DATA_DIRECTORY = folder
  for (const key of await keyValue.getAllKeys()) await keyValue.removeItem(key)
})
afterEach(async () => {
  application.control.clearPlans()
  // Comes before the folder is removed, so that the session ends while its files still exist.
  await signOut()
  rmSync(folder, { recursive: true })
})

const signIn = (account: TestAccount) => {
  unbind = application.signIn(account)
}
/**
 * `unbind` is looked up when the callback runs, and is then the one of the latest sign-in.
 */
const signOut = () => signOutPreservingUserData(async () => unbind())
/**
 * Leaves out companions such as the write-ahead log, whose names end differently.
 */
const files = () => readdirSync(folder).filter((name) => name.endsWith('.db'))
const words = async () =>
  (await powerSyncDatabase.getAll<{ id: string }>('SELECT id FROM personal_wordbooks')).map(
    ({ id }) => id,
  )
/**
 * The id is stored as the title too, so the word can be found both by a query and in the raw bytes
 * of the file.
 */
const addWordbook = (id: string) =>
  powerSyncDatabase.execute('INSERT INTO personal_wordbooks (id, title) VALUES (?, ?)', [id, id])

/** Writes into a file before the application opens it. */
async function prepareFile(fileName: string, write: (database: SqlDatabase) => Promise<unknown>) {
  const database = await openAccountDatabase(fileName)
  await write(database)
  // Closed before the test signs in, so that `initializeUserData` meets the file as one left by an
  // earlier run.
  await database.close()
}
/**
 * The row names the account by its `accountId`, whereas the owner key holds the `userId`. Only
 * this row ties a file without an owner to an account.
 */
const preferencesOf = (account: TestAccount) => (database: SqlDatabase) =>
  database.execute("INSERT INTO account_preferences (id, user_id) VALUES ('p', ?)", [
    account.accountId,
  ])

describe('each account', () => {
  it('has a file of its own, and finds it again', async () => {
    const [first, second] = [
      await application.control.createAccount(),
      await application.control.createAccount(),
    ]
    signIn(first)
    await initializeUserData()
    await addWordbook('first')
    expect(await keyValue.getItem(ownerKey)).toBe(first.userId)

    // Without a sign-out in between, as when the sign-in service switches accounts.
    signIn(second)
    await initializeUserData()
    expect(await words()).toEqual([])
    await addWordbook('second')
    // The first account got the shared file and the second its own, though nobody signed out in
    // between.
    expect(files().sort()).toEqual([accountFile(second.userId), SHARED_FILE].sort())

    await signOut()
    signIn(first)
    await initializeUserData()
    expect(await words()).toEqual(['first'])
    expect(powerSyncDatabase.schema).toBe(appSyncSchema)
  })
})

it('brings a file up to date whose owner had an earlier version', async () => {
  const account = await application.control.createAccount()
  await keyValue.setItem(ownerKey, account.userId)
  await keyValue.setItem(`${userDataPrefix}:legacy-migrations`, '1')
  // An upload entry for a retired table, which the migration deletes from the queue. The empty
  // queue below therefore shows that the opening migrated the file.
  await prepareFile(SHARED_FILE, (database) =>
    database.execute(`INSERT INTO ps_crud (tx_id, data)
      VALUES (1, '{"op":"PUT","type":"review_logs","id":"log","data":{}}')`),
  )
  signIn(account)
  await initializeUserData()
  expect(await powerSyncDatabase.getAll('SELECT id FROM ps_crud')).toEqual([])
})

it('opens a file again without changing its tables', async () => {
  const account = await application.control.createAccount()
  // SQLite raises this number with every change to tables, views, indexes or triggers, so an equal
  // value means that the second opening made none.
  const schemaVersion = () => powerSyncDatabase.get('PRAGMA schema_version')
  signIn(account)
  await initializeUserData()
  const first = await schemaVersion()
  await signOut()
  signIn(account)
  await initializeUserData()
  expect(await schemaVersion()).toEqual(first)
})

it('leaves no text of a cleared account in its file, nor one that was deleted before', async () => {
  signIn(await application.control.createAccount())
  await initializeUserData()
  const texts = ['diary', 'letters']
  for (const text of texts) await addWordbook(text)
  // Deleting a row can leave its text in unused parts of the file, so this word tests more than
  // the rows that still exist.
  await powerSyncDatabase.execute("DELETE FROM personal_wordbooks WHERE id = 'diary'")
  const found = () => {
    // Committed rows may so far be only in the write-ahead log. Reading it fails when it's
    // missing, so each listed file needs to have one.
    const stored = files().flatMap((name) => [name, `${name}-wal`])
    return texts.filter((text) => stored.some((n) => readFileSync(join(folder, n)).includes(text)))
  }
  // Proves that the search finds both words, the deleted one included; without this the empty
  // result after clearing would mean little.
  expect(found()).toEqual(texts)
  await clearUserData()
  expect(found()).toEqual([])
})

describe('the handle on the open file', () => {
  it('works only between opening and signing out', async () => {
    signIn(await application.control.createAccount())
    expect(() => powerSyncDatabase.getAll('SELECT 1')).toThrow(NOT_READY)
    await powerSyncDatabase.init()
    // Returning the handle from an async function makes the language look for a `then` on it. The
    // handle has to come through that unchanged and not pass for a promise.
    expect(await (async () => powerSyncDatabase)()).toBe(powerSyncDatabase)
    // Taken off the handle on purpose: the method has to work without its `this`, and it stays
    // tied to the session in which it was read.
    const read = powerSyncDatabase.getAll
    await powerSyncDatabase.writeTransaction((tx) =>
      tx.execute("INSERT INTO personal_wordbooks (id) VALUES ('a')"),
    )
    expect(await read('SELECT id FROM personal_wordbooks')).toHaveLength(1)

    await signOut()
    // The old method reports its ended session, while a fresh access through the handle reports
    // that no account is active.
    expect(() => read('SELECT 1')).toThrow('ended session')
    expect(() => powerSyncDatabase.getAll('SELECT 1')).toThrow('requires an active account')
  })
})

describe('a damaged file', () => {
  let account: TestAccount
  // Alters `bytes` in place; what it returns is ignored.
  type Change = (pageOf: (table: string) => Buffer, bytes: Buffer) => unknown
  // Leaves the account signed in with a damaged file that isn't open yet, so that each test
  // decides what meets the damage first. The word `lost` tells the old file from its replacement,
  // which starts empty.
  const spoil = async (change: Change) => {
    account = await application.control.createAccount()
    signIn(account)
    await initializeUserData()
    await addWordbook('lost')
    await powerSyncDatabase.execute('DELETE FROM ps_crud') // as if it had been sent
    await signOut()
    const path = join(folder, SHARED_FILE)
    const file = new Database(path)
    // A copy of the whole database in memory, so the damage reaches the disk only with the write
    // below.
    const bytes = file.serialize()
    const rootPage = file.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck()
    const pageOf = (table: string) => {
      // SQLite counts pages from 1. With pages of 4096 bytes, root page 3 ends at 12288 and begins
      // at 8192.
      const end = 4096 * (rootPage.get(table) as number)
      // `subarray` shares its memory with `bytes`, so filling the page changes what is written; a
      // copy would leave the file whole.
      return bytes.subarray(end - 4096, end)
    }
    change(pageOf, bytes)
    file.close()
    // Written after the connection has closed, since closing can still move pages from the log
    // into the file.
    writeFileSync(path, bytes)
    signIn(account)
    return bytes
  }
  const restart = async () => {
    await signOut()
    signIn(account)
    await initializeUserData()
  }
  // Spoils the first page only. The header of an SQLite file takes up 100 bytes, so 0 destroys it
  // as well, while 100 leaves it readable and hits the list of tables behind it.
  const damage = (from: number) => spoil((_, bytes) => bytes.fill(0xee, from, 4096))

  it.each([
    { part: 'header', from: 0 },
    { part: 'list of tables', from: 100 },
  ])('is kept and replaced when its $part can’t be read', async ({ from }) => {
    const damaged = await damage(from)
    await initializeUserData()
    expect(await words()).toEqual([])
    await addWordbook('new')
    await restart()
    expect(await words()).toEqual(['new'])
    // The damaged file keeps its name and every byte, so the new word must have been stored in
    // another file, which the restart found again.
    expect(readFileSync(join(folder, SHARED_FILE)).equals(damaged)).toBe(true)
  })

  // Here the first page is whole, so the file opens and the damage shows only when `meet` reaches
  // the spoilt page. Each case gives the page to spoil and the action that runs into it.
  it.each<{ who: string; change: Change; meet: () => Promise<unknown> }>([
    {
      who: 'an edit',
      change: (pageOf) => pageOf('ps_crud').fill(0xee),
      meet: () => addWordbook('new'),
    },
    {
      who: 'the sync',
      change: (pageOf) => pageOf('ps_buckets').fill(0xee),
      meet: () => setAccountSyncActive(true),
    },
    {
      who: 'an edit through an index of an earlier state',
      change(pageOf) {
        const index = pageOf('sqlite_autoindex_ps_data__personal_wordbooks_1')
        // In an SQLite index entry the byte before the first value is the last type code of the
        // entry's header, here that of the row number. Code 8 means the integer 0 and needs no
        // further bytes, so the entry keeps its length.
        index[index.indexOf('lost') - 1] = 8 // refers to row 0, which isn't there
      },
      meet: () => powerSyncDatabase.execute("UPDATE personal_wordbooks SET title = 'new'"),
    },
  ])('is replaced at the next start when $who comes to the damage', async ({ change, meet }) => {
    await spoil(change)
    await initializeUserData()
    // Whether the action itself fails doesn't matter here; what counts is what the next start
    // makes of it.
    await meet().catch(() => {})
    await restart()
    expect(await words()).toEqual([])
    // Not caught this time: in the replacement the same action has to succeed.
    await meet()
  })

  it('is replaced only after the edits that still wait in it have been sent', async () => {
    await spoil((pageOf) => pageOf('ps_buckets').fill(0xee))
    await initializeUserData()
    // Runs into the damage without writing, while the queue in `ps_crud` stays readable for the
    // edit that follows.
    await powerSyncDatabase.getAll('SELECT * FROM ps_buckets').catch(() => {})
    await addWordbook('unsent')
    await restart()
    // The restart kept the damaged file, because a replacement would have lost `unsent`.
    expect(await words()).toEqual(['lost', 'unsent'])
    await pushAccountOperation(Number.MAX_SAFE_INTEGER, Date.now() + 60_000)
    await restart()
    // With the queue sent, the next start replaces the file, and the old words are no longer in
    // it.
    expect(await words()).toEqual([])
  })

  it('is kept in use when only something attached to it is damaged', async () => {
    await spoil(() => {})
    await initializeUserData()
    // Carries SQLite's message for a damaged database, though the file itself is whole. The
    // message alone mustn't lead to a replacement.
    const read = () => Promise.reject(new Error('database disk image is malformed'))
    await powerSyncDatabase.readTransaction(read).catch(() => {})
    await restart()
    expect(await words()).toEqual(['lost'])
  })

  it.each([{ wasReplaced: false }, { wasReplaced: true }])(
    'is deleted when the account is cleared (replaced before: $wasReplaced)',
    async ({ wasReplaced }) => {
      await damage(0)
      // In the other case the account is cleared without its file ever having been opened in this
      // session.
      if (wasReplaced) await initializeUserData()
      await clearUserData()
      // Compares the beginning of the names, so files that add a suffix to the shared name count
      // as well.
      expect(readdirSync(folder).filter((name) => name.startsWith(SHARED_FILE))).toEqual([])
      await initializeUserData()
      expect(await words()).toEqual([])
    },
  )
})

describe('a file without an owner', () => {
  it('is adopted when the server says whose data it holds', async () => {
    const account = await application.control.createAccount()
    await prepareFile(SHARED_FILE, preferencesOf(account))
    // No owner is stored at this point, so the opening has to match the `accountId` in the file
    // with the account that signs in.
    signIn(account)
    await initializeUserData()
    expect(await keyValue.getItem(ownerKey)).toBe(account.userId)
  })

  it('is left alone when it holds the data of somebody else', async () => {
    await prepareFile(SHARED_FILE, preferencesOf(await application.control.createAccount()))
    signIn(await application.control.createAccount())
    await expect(initializeUserData()).rejects.toThrow('belongs to another account')
    // The refusal leaves the file unclaimed, so its real owner can still adopt it.
    expect(await keyValue.getItem(ownerKey)).toBeNull()
    expect(() => powerSyncDatabase.getAll('SELECT 1')).toThrow(NOT_READY)
  })
})

describe('data of a preview build, under the account’s earlier id', () => {
  // Signs in under the present `userId` and passes the earlier id `user_old` along, under which
  // the preview data is stored.
  const signInMoved = (account: TestAccount) => {
    unbind = bindAccessTokenProvider(
      () => application.control.accessToken(account),
      account.userId,
      account.sessionId,
      'user_old',
    )
  }
  // Leaves both traces of a preview build: the owner key under its own prefix, and the file whose
  // name is derived from that prefix and the old id.
  const leavePreview = async (write: (database: SqlDatabase) => Promise<unknown>) => {
    await keyValue.setItem(`${PREVIEW}:user-data-v2:accounts:user_old:owner`, 'user_old')
    await prepareFile(accountFile('user_old', PREVIEW), write)
  }
  // A command in this table counts as a change that hasn't been sent.
  const addCommand = (database: SqlDatabase) =>
    database.execute("INSERT INTO local_state_commands (id, owner) VALUES ('c', 'user_old')")

  it('is taken over with what still waits in it', async () => {
    const account = await application.control.createAccount()
    await leavePreview(async (database) => {
      await preferencesOf(account)(database)
      await addCommand(database)
    })
    signInMoved(account)
    await initializeUserData()
    // The command is still there and its owner has changed from `user_old` to the present id.
    expect(await powerSyncDatabase.getAll('SELECT owner FROM local_state_commands')).toEqual([
      { owner: account.userId },
    ])
    await signOut()
    signInMoved(account)
    await initializeUserData()
    // A second opening finds the one row again, neither lost nor taken over twice.
    expect(await powerSyncDatabase.getAll('SELECT id FROM account_preferences')).toHaveLength(1)
  })

  it('stops the opening when it is of somebody else and holds unsent changes', async () => {
    // Without a preferences row nothing links the file to this account. The unsent command forbids
    // passing over it in silence, so the opening fails.
    await leavePreview(addCommand)
    signInMoved(await application.control.createAccount())
    await expect(initializeUserData()).rejects.toThrow('require recovery')
  })

  it('needs the server to be told apart', async () => {
    const account = await application.control.createAccount()
    await leavePreview(preferencesOf(account))
    // The file does belong to this account, but without an access token the server can't be asked
    // to confirm it.
    unbind = bindAccessTokenProvider(() => null, account.userId, account.sessionId, 'user_old')
    await expect(initializeUserData()).rejects.toThrow('Sign in online')
  })
})

describe('cached clips', () => {
  // The language stands inside the stored JSON, not in a column of its own.
  const addClip = (id: string, language: string, updatedAt = '') =>
    powerSyncDatabase.execute(
      `INSERT INTO cache_space_clip_materials (id, space_id, clip_id, material, updated_at)
       VALUES (?, 's', ?, ?, ?)`,
      [
        id,
        id,
        JSON.stringify({ transcript: { supportLanguage: language }, resourceVersions: {} }),
        updatedAt,
      ],
    )

  it('appear as soon as their language is offered', async () => {
    signIn(await application.control.createAccount())
    await initializeUserData()
    await powerSyncDatabase.execute("INSERT INTO learning_spaces (id, user_id) VALUES ('s', 'u')")
    await powerSyncDatabase.execute(
      "INSERT INTO account_preferences (id, user_id, support_language) VALUES ('u', 'u', 'ko')",
    )
    await addClip('clip', 'ko')
    const readable = () => powerSyncDatabase.getAll('SELECT id FROM readable_clip_materials')
    // The clip is stored and its language matches the preference, but `ko` hasn't been registered
    // as an option yet.
    expect(await readable()).toEqual([])
    registerLanguageOptions([{ languageTag: 'ko', displayName: '한국어' }])
    // Polled, because the registration doesn't wait until the database has taken it in.
    await expect.poll(readable).toEqual([{ id: 'clip' }])
    // The options live in the module and not on the device, so the clean-up after each test
    // wouldn't remove them.
    registerLanguageOptions([])
  })

  it('are trimmed to the newest once start-up is over', async () => {
    const account = await application.control.createAccount()
    signIn(account)
    await initializeUserData()
    // Makes 203 rows with times from `0001` to `0203`. The zeros in front matter, since the times
    // are compared as text.
    await powerSyncDatabase.execute(`
      WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 203)
      INSERT INTO cache_space_clip_materials (id, updated_at) SELECT i, printf('%04d', i) FROM n`)
    await signOut()
    signIn(account)
    await initializeUserData()
    // Trimming waits for this signal, so that it doesn't compete with the start.
    markFirstFrame()
    const oldest = () =>
      powerSyncDatabase.getAll('SELECT min(updated_at) AS at FROM cache_space_clip_materials')
    // The oldest three of the 203 are gone, which leaves the newest 200.
    await expect.poll(oldest).toEqual([{ at: '0004' }])
  })
})

// Sixteen times `ab` gives the 32 hex digits of a UUID, and fifteen times gives only 30, which is
// refused, as is a foreign prefix. A plain UUID passes without a prefix and comes back in lower
// case.
it.each([
  { text: `spc_${'ab'.repeat(16)}`, uuid: 'abababab-abab-abab-abab-abababababab' },
  { text: 'ABABABAB-ABAB-ABAB-ABAB-ABABABABABAB', uuid: 'abababab-abab-abab-abab-abababababab' },
  { text: `wbk_${'ab'.repeat(16)}`, uuid: null },
  { text: `spc_${'ab'.repeat(15)}`, uuid: null },
])('reads $text as $uuid', ({ text, uuid }) => {
  expect(decodePublicUuid(text, 'spc_')).toBe(uuid)
})
