import type { Schema } from '@powersync/common'
import { appEnvironment } from '@/config/appEnvironment'
import { errorText } from '@/lib/errors/errorText'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { debugFail } from '@/lib/telemetry/debugLog'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { findDamage } from '@/platform/sql/findDamage'
import { reportsDamage } from '@/platform/sql/reportsDamage'
import { whenDamaged } from '@/platform/sql/whenDamaged'
import { accountFile, accountPrefix, forgetFile } from './accountFiles'
import { findAccountFile } from './accountFileSelection'
import { appSyncSchema } from './schema'

type DatabaseFile = { fileName: string; schema: Schema }

/** What the names of damaged files are kept under. Their owner is an account, or the device itself. */
const damagedFilePrefix = (owner: string): string =>
  `${appEnvironment.storageNamespace}:damaged-files:${owner}:`

const reportKey = (accountId: string): string =>
  `${appEnvironment.storageNamespace}:damage-reported:${accountId}`

/** For so long, edits that wait in a damaged file may still be sent from it. */
const SENDING_MS = 86_400_000
const PASSING_MS = 3_000

/** Damage often shows only when a statement comes to it. The next opening then looks at the file first. */
export function rememberDamage(database: SqlDatabase, accountId: string): void {
  const report = async () => {
    const key = reportKey(accountId)
    if ((await keyValue.getItem(key)) === null) await keyValue.setItem(key, String(Date.now()))
  }
  whenDamaged(database, () => {
    report().catch((error: unknown) => {
      debugFail('sync', 'damage_not_remembered', { reason: errorText(error) })
    })
  })
}

/**
 * Replaces the account's file if a statement has come to damage in it. Tells whether the damage must lie
 * in a file that is attached to it.
 */
export async function replaceReportedFile(accountId: string): Promise<boolean> {
  const reportedAt = await keyValue.getItem(reportKey(accountId))
  if (reportedAt === null) return false
  const mayWait = Date.now() - Number(reportedAt) < SENDING_MS
  if (mayWait && (await hasUnsentEdits(accountId))) return false
  return !(await replaceDamagedFile(accountId))
}

/**
 * Gives an account whose file is damaged a new one, to be filled by the server. The damaged file and its
 * journals stay where they are, since they may hold edits that were never sent. Tells whether it did.
 */
export async function replaceDamagedFile(accountId: string): Promise<boolean> {
  // First, or a check that can't be finished would be begun again at every start.
  await keyValue.removeItem(reportKey(accountId))
  const file = await findAccountFile(accountId)
  if (!file) return false
  const { fileName } = file
  if (!(await setAsideIfDamaged(accountId, { fileName, schema: appSyncSchema }))) return false
  const keyPrefix = accountPrefix(accountId)
  await keyValue.setItem(`${keyPrefix}:db-filename`, `${Date.now()}-${accountFile(accountId)}`)
  await forgetFile(keyPrefix)
  return true
}

/** The caller gives the owner of a damaged file another one. */
export async function setAsideIfDamaged(owner: string, file: DatabaseFile): Promise<boolean> {
  const damage = await damageOf(file)
  if (!damage) return false
  debugFail('sync', 'file_damaged', { reason: damage })
  await keyValue.setItem(damagedFilePrefix(owner) + file.fileName, damage)
  return true
}

export async function deleteDamagedFiles(owner: string): Promise<void> {
  const prefix = damagedFilePrefix(owner)
  for (const key of await keyValue.getAllKeys()) {
    if (!key.startsWith(prefix)) continue
    await sql.deleteFile(key.slice(prefix.length))
    await keyValue.removeItem(key)
  }
}

async function hasUnsentEdits(accountId: string): Promise<boolean> {
  const file = await findAccountFile(accountId)
  if (!file) return false
  const find = (database: SqlDatabase) => database.getOptional('SELECT id FROM ps_crud LIMIT 1')
  const found = await ask({ fileName: file.fileName, schema: appSyncSchema }, find).catch(
    () => null,
  )
  return found !== null
}

/** Looks twice: SQLite calls a page damaged, too, that the system can't read for a moment. */
async function damageOf(file: DatabaseFile): Promise<string | undefined> {
  if (!(await lookForDamage(file))) return undefined
  await new Promise((resolve) => setTimeout(resolve, PASSING_MS))
  return lookForDamage(file)
}

async function lookForDamage(file: DatabaseFile): Promise<string | undefined> {
  try {
    return await ask(file, findDamage)
  } catch (error) {
    if (reportsDamage(error)) return errorText(error)
    throw error
  }
}

/** Opens the file alone, for what is attached to it may be damaged instead. */
async function ask<T>(
  file: DatabaseFile,
  question: (database: SqlDatabase) => Promise<T>,
): Promise<T> {
  const { cacheSizeKb } = cachePolicy.sqlite
  const database = await sql.openDatabase({ ...file, cacheSizeKb })
  try {
    await database.init()
    return await question(database)
  } finally {
    await database.close().catch(() => {}) // fails if opening did
  }
}
