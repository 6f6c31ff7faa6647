import { subscribeLanguageOptions } from '@/i18n/languages'
import { errorText } from '@/lib/errors/errorText'
import { whenStartupSettled } from '@/lib/startup/startupMilestones'
import { accountState } from '@/lib/query/accountSession'
import { syncTokenSubject } from '@/lib/sync/syncCredentials'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { startAnewWhenReplaced } from '@/platform/fast-refresh'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { reportsDamage } from '@/platform/sql/reportsDamage'
import { accountContext, type AccountContext } from './accountContext'
import { dataOwner, selectAccountDatabase } from './accountFileSelection'
import { openAccountDatabase, userDataPrefix } from './accountFiles'
import { rememberDamage, replaceDamagedFile, replaceReportedFile } from './damagedFile'
import { runLegacyMigrationsOnce } from './legacyMigrations'
import {
  abandonReplica,
  closeReplica,
  connector,
  forgetReplica,
  initialization,
  replica,
} from './openReplica'
import { replicaExtensions } from './replicaExtensions'
import { readableMaterialsView } from './replicaViews'
import { appSyncSchema } from './schema'
import {
  deleteRetiredRows,
  isStorageMigrated,
  rememberMigratedStorage,
  retireLearningStorage,
} from './storageRetirement'
import { publishStudyChange } from './studyChanges'
import { trimClipMaterials } from './trimClipMaterials'

startAnewWhenReplaced('userData')

/** Opens the file of the signed-in account and brings it up to date, once for each session. */
export async function initializeUserData(): Promise<void> {
  const context = accountContext()
  await initialization.run(context.lease, () => openAccount(context))
  context.assertCurrent()
  if (replica.readyAccountId !== context.accountId) {
    throw new Error('Local data belongs to another account.')
  }
}

/** Rises when a session's data is given up. What was asked for under an older one is stale. */
export const userDataEpoch = (): number => accountState.epoch

/**
 * The open replica of the signed-in account. Every call on it runs under the account's lease, which
 * is taken when the member is read: a method kept from an earlier session fails.
 */
export const powerSyncDatabase: SqlDatabase = new Proxy({} as SqlDatabase, {
  get(_, name) {
    if (name === 'init') return initializeUserData
    if (name === 'then') return undefined // it is looked up on whatever an async function returns
    const { accountId, lease } = accountContext()
    const { database, readyAccountId, openAccountId } = replica
    if (!database || readyAccountId !== accountId || openAccountId !== accountId) {
      throw new Error('Initialize the current account before accessing learning data.')
    }
    const member: unknown = Reflect.get(database, name, database)
    if (typeof member !== 'function') return member
    const call = (...args: unknown[]): unknown => Reflect.apply(member, database, args)
    if (name !== 'writeTransaction' && name !== 'readTransaction') {
      return (...args: unknown[]) => accountState.run(lease, () => call(...args))
    }
    return (body: (transaction: object) => Promise<unknown>, ...rest: unknown[]) => {
      const source = {
        transaction: <T>(work: (transaction: object) => Promise<T>) =>
          call(work, ...rest) as Promise<T>,
      }
      return accountState.transaction(lease, source, body)
    }
  },
})

async function openAccount(context: AccountContext): Promise<void> {
  try {
    await openCurrentFile(context)
  } catch (error) {
    if (!reportsDamage(error)) throw error
    await abandonReplica()
    context.assertCurrent()
    if (!(await replaceDamagedFile(context.accountId))) throw error
    context.assertCurrent()
    await openCurrentFile(context)
  }
}

async function openCurrentFile(context: AccountContext): Promise<void> {
  const { accountId, assertCurrent } = context
  if (replica.openAccountId && replica.openAccountId !== accountId) {
    connector.cancelUploads()
    replica.checkpointWait?.abort()
    await closeReplica(assertCurrent)
  }
  if (replica.readyAccountId === accountId && replica.openAccountId === accountId) return
  const sharedOwner = await keyValue.getItem(`${userDataPrefix}:owner`)
  assertCurrent()
  const database =
    replica.database && replica.openAccountId === accountId
      ? replica.database
      : await openFile(context, sharedOwner)

  try {
    await database.init()
  } catch (error) {
    // A handle that failed to open keeps failing. The next attempt opens the file anew.
    if (replica.database === database) forgetReplica()
    throw error
  }
  assertCurrent()
  const { removeLegacyDictionaryIndex, migrateAccountDictionary } = replicaExtensions()
  await Promise.all([
    sql.isBackedUp && skipUsedPositions(database),
    removeLegacyDictionaryIndex?.(database),
    ensureReadableMaterials(database),
  ])
  assertCurrent()
  await proveOwner(database, context)
  if (database.schema !== appSyncSchema) {
    await retireLearningStorage(database)
    assertCurrent()
    await rememberMigratedStorage(replica.keyPrefix)
    assertCurrent()
  }
  await runLegacyMigrationsOnce(database, { keyPrefix: replica.keyPrefix, assertCurrent })
  assertCurrent()
  await migrateAccountDictionary?.(database, assertCurrent)
  assertCurrent()
  replica.readyAccountId = accountId
  void trimOnceSettled(database, context)
}

async function openFile(context: AccountContext, sharedOwner: string | null): Promise<SqlDatabase> {
  const { accountId } = context
  const isAttachmentSuspect = await replaceReportedFile(accountId)
  const file = await selectAccountDatabase(context, sharedOwner)
  const database =
    file.database ??
    (await openAccountDatabase(file.fileName, {
      isMigrated: await isStorageMigrated(file.keyPrefix),
      isAttachmentSuspect,
    }))
  try {
    context.assertCurrent()
  } catch (error) {
    await database.close()
    throw error
  }
  rememberDamage(database, accountId)
  replica.database = database
  replica.openAccountId = accountId
  replica.keyPrefix = file.keyPrefix
  return database
}

/** A file without an owner's name is adopted only when the server says that its data is ours. */
async function proveOwner(database: SqlDatabase, context: AccountContext): Promise<void> {
  const { accountId, assertCurrent } = context
  const ownerKey = `${replica.keyPrefix}:owner`
  const owner = await keyValue.getItem(ownerKey)
  assertCurrent()
  if (owner === accountId) return
  if (owner) {
    throw new Error(
      'Local data belongs to another account. Sign in to that account before backing up.',
    )
  }
  const userId = await dataOwner(database)
  assertCurrent()
  if (userId !== null) {
    const credentials = await connector.fetchCredentials()
    assertCurrent()
    if (!credentials || syncTokenSubject(credentials.token) !== userId) {
      throw new Error('Existing local data belongs to another account and has been retained.')
    }
  }
  await keyValue.setItem(ownerKey, accountId)
  assertCurrent()
}

/** Tells whether the view had to be made anew. */
async function ensureReadableMaterials(database: SqlDatabase): Promise<boolean> {
  const view = readableMaterialsView()
  const stored = await database.getOptional<{ sql: string }>(
    "SELECT sql FROM sqlite_master WHERE type = 'view' AND name = 'readable_clip_materials'",
  )
  if (stored && collapse(stored.sql) === collapse(view)) return false
  await database.writeTransaction(async (transaction) => {
    await transaction.execute('DROP VIEW IF EXISTS readable_clip_materials')
    await transaction.execute(view)
  })
  return true
}

const collapse = (text: string): string => text.replace(/\s+/g, ' ').trim()

// The view names the languages on offer, and the server may add some while the file is open.
subscribeLanguageOptions(() => {
  const { database, readyAccountId } = replica
  if (!database || !readyAccountId) return
  ensureReadableMaterials(database).then(
    (changed) => changed && publishStudyChange({ kind: 'scope' }),
    (error: unknown) =>
      debugFail('sync', 'readable_materials_failed', { reason: errorText(error) }),
  )
})

/** Waits for the first screen, which needs the device for itself. */
async function trimOnceSettled(
  database: SqlDatabase,
  { assertCurrent }: AccountContext,
): Promise<void> {
  try {
    await whenStartupSettled()
    assertCurrent()
    await replicaExtensions().trimStudyCache?.()
    assertCurrent()
    await trimClipMaterials(database)
    await deleteRetiredRows(database)
  } catch (error) {
    debugLog('sync', 'material_cache_trim_failed', { reason: errorText(error) })
  }
}

/**
 * A file that comes from a backup would name its next uploads like those that were sent after the backup,
 * and the server refuses them. So their numbers go on from the present time.
 */
async function skipUsedPositions(database: SqlDatabase): Promise<void> {
  try {
    await database.writeTransaction(async (store) => {
      await store.execute(`INSERT INTO sqlite_sequence (name, seq)
        SELECT 'ps_crud', 0 WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'ps_crud')`)
      await store.execute(
        `UPDATE sqlite_sequence SET seq = max(seq, CAST(? AS INTEGER)) WHERE name = 'ps_crud'`,
        [Date.now()],
      )
    })
  } catch (error) {
    debugLog('sync', 'upload_positions_not_skipped', { reason: errorText(error) })
  }
}
