import { previousClerkAccountId } from '@/lib/http/accessTokens'
import { syncTokenSubject } from '@/lib/sync/syncCredentials'
import { keyValue } from '@/platform/key-value'
import type { SqlDatabase } from '@/platform/sql/contract'
import type { AccountContext } from './accountContext'
import {
  accountFile,
  accountPrefix,
  openAccountDatabase,
  SHARED_FILE,
  userDataPrefix,
} from './accountFiles'
import { connector } from './openReplica'

export type AccountFile = {
  fileName: string
  keyPrefix: string
  /** Already open where its content had to be looked at. */
  database?: SqlDatabase
}

/** The file that is known to hold this account's data, if there is one on the device. */
export async function findAccountFile(accountId: string): Promise<AccountFile | null> {
  const own = accountPrefix(accountId)
  const adopted = await keyValue.getItem(`${own}:db-filename`)
  if (adopted) return { fileName: adopted, keyPrefix: own }
  if ((await keyValue.getItem(`${userDataPrefix}:owner`)) === accountId) {
    return { fileName: SHARED_FILE, keyPrefix: userDataPrefix }
  }
  if ((await keyValue.getItem(`${own}:owner`)) === accountId) {
    return { fileName: accountFile(accountId), keyPrefix: own }
  }
  return null
}

export async function selectAccountDatabase(
  context: AccountContext,
  sharedOwner: string | null,
): Promise<AccountFile> {
  const { accountId, assertCurrent } = context
  const known = await findAccountFile(accountId)
  assertCurrent()
  if (known) return known

  const previews = (await keyValue.getAllKeys()).flatMap(previewOwner)
  assertCurrent()
  if (previews.length > 0) {
    const recovered = await recoverPreviousData(context, previews, sharedOwner)
    if (recovered) return recovered
  }
  const keyPrefix = accountPrefix(accountId)
  const taken = sharedOwner || previews.some(({ isShared }) => isShared)
  return taken
    ? { fileName: accountFile(accountId), keyPrefix }
    : { fileName: SHARED_FILE, keyPrefix: userDataPrefix }
}

type PreviewOwner = { key: string; namespace: string; isShared: boolean }

const PREVIEW_OWNER_KEY =
  /^(app-state:preview:[^:]+:pk_test_[^:]+):user-data-v2(:accounts:[^:]+)?:owner$/

/** Preview builds have left data on some devices, under ids that accounts had before. */
function previewOwner(key: string): PreviewOwner[] {
  const [matched, namespace, account] = PREVIEW_OWNER_KEY.exec(key) ?? []
  return matched && namespace ? [{ key, namespace, isShared: !account }] : []
}

async function recoverPreviousData(
  context: AccountContext,
  previews: readonly PreviewOwner[],
  sharedOwner: string | null,
): Promise<AccountFile | null> {
  const { accountId, assertCurrent } = context
  const previousId = previousClerkAccountId()
  if (!previousId) return null
  const fileNames = new Set<string>()
  for (const { key, namespace, isShared } of previews) {
    if ((await keyValue.getItem(key)) !== previousId) continue
    if (isShared) {
      if (!sharedOwner) fileNames.add(SHARED_FILE)
    } else if (key.endsWith(`:accounts:${encodeURIComponent(previousId)}:owner`)) {
      fileNames.add(accountFile(previousId, namespace))
    }
  }
  assertCurrent()
  if (fileNames.size === 0) return null

  const credentials = await connector.fetchCredentials()
  const subject = credentials && syncTokenSubject(credentials.token)
  if (!subject) throw new Error('Sign in online to recover the previous account data.')

  const match = await findDataOf(subject, { fileNames, previousId, assertCurrent })
  if (!match) return null
  try {
    assertCurrent()
    await match.database.writeTransaction((transaction) =>
      transaction.execute('UPDATE local_state_commands SET owner = ? WHERE owner = ?', [
        accountId,
        previousId,
      ]),
    )
    assertCurrent()
    const keyPrefix = accountPrefix(accountId)
    await keyValue.setItem(`${keyPrefix}:db-filename`, match.fileName)
    assertCurrent()
    return { ...match, keyPrefix }
  } catch (error) {
    await match.database.close()
    throw error
  }
}

type Match = { fileName: string; database: SqlDatabase }

/** Opens the files in turn and leaves only the learner's own open. */
async function findDataOf(
  subject: string,
  search: { fileNames: Iterable<string>; previousId: string; assertCurrent: () => void },
): Promise<Match | undefined> {
  let match: Match | undefined
  try {
    for (const fileName of search.fileNames) {
      search.assertCurrent()
      const database = await openAccountDatabase(fileName)
      let isMatch = false
      try {
        await database.init()
        isMatch = (await dataOwner(database)) === subject
        if (isMatch && match) {
          isMatch = false
          throw new Error('Multiple copies of the previous account data need recovery.')
        }
        if (!isMatch && (await hasPendingWork(database, search.previousId))) {
          throw new Error('Previous account changes are still on this device and require recovery.')
        }
      } finally {
        if (!isMatch) await database.close()
      }
      if (isMatch) match = { fileName, database }
    }
    return match
  } catch (error) {
    await match?.database.close()
    throw error
  }
}

/** Whose data a file holds, by the id that the sync service knows; null when it holds none. */
export async function dataOwner(database: SqlDatabase): Promise<string | null> {
  const row = await database.getOptional<{ user_id: string }>(
    'SELECT user_id FROM account_preferences LIMIT 1',
  )
  return row?.user_id ?? null
}

async function hasPendingWork(database: SqlDatabase, owner: string): Promise<boolean> {
  const work = await database.getOptional(
    `SELECT 1 FROM ps_crud
     UNION ALL
     SELECT 1 FROM local_state_commands
     WHERE owner = ? AND confirmed_at IS NULL AND rejected_at IS NULL
     LIMIT 1`,
    [owner],
  )
  return work !== null
}
