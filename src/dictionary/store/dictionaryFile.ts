import { appEnvironment } from '@/config/appEnvironment'
import { errorText } from '@/lib/errors/errorText'
import type { SqlWriter } from '@/lib/replica/rowBatches'
import { debugFail } from '@/lib/telemetry/debugLog'
import { attachedFiles } from '@/platform/attached-files'
import { findDamage } from '@/platform/sql/findDamage'
import { reportsDamage } from '@/platform/sql/reportsDamage'
import { DICTIONARY_SCHEMA, DICTIONARY_VERSION, dictionaryTables } from './dictionarySchema'
import { legacyPath, seedFromLegacy, transactionWithLegacy } from './legacyDictionary'

// One file for all accounts of the device. It is made through the connection that attaches it: in a
// browser no other connection can reach it.
const CACHE_FILE = `dictionary-cache/${encodeURIComponent(appEnvironment.storageNamespace)}/cache.sqlite`

export const dictionaryCachePath = (): Promise<string> => attachedFiles.nameOf(CACHE_FILE)

type AccountFile = {
  replicaFile: string
  /** A statement has come to damage, and the account's own file is sound. */
  isSuspect: boolean
}

/** Gives a connection to the account's file a dictionary that is ready for use. */
export async function attachDictionary(
  connection: SqlWriter,
  { replicaFile, isSuspect }: AccountFile,
): Promise<void> {
  const damage = await attachSound(connection, isSuspect)
  if (!damage) return
  // It holds only what can be fetched again, and would keep every account from opening.
  debugFail('content', 'dictionary_cache_damaged', { reason: damage })
  if (await isAttached(connection)) await connection.execute(`DETACH ${DICTIONARY_SCHEMA}`)
  await attachedFiles.remove(CACHE_FILE, { attachedTo: replicaFile })
  await attach(connection)
}

/** Tells of the damage if there is some. A suspect file is read whole, for only its beginning shows at once. */
async function attachSound(connection: SqlWriter, isSuspect: boolean): Promise<string | undefined> {
  try {
    await attach(connection)
    return isSuspect ? await findDamage(connection, DICTIONARY_SCHEMA) : undefined
  } catch (error) {
    if (!isDamaged(error)) throw error
    return errorText(error)
  }
}

async function attach(connection: SqlWriter): Promise<void> {
  if (!(await isAttached(connection))) {
    await connection.execute(`ATTACH ? AS ${DICTIONARY_SCHEMA}`, [await dictionaryCachePath()])
  }
  const version = await versionOf(connection)
  if (version === 0) await create(connection)
  // What another version of the application wrote must not be touched.
  else if (version !== DICTIONARY_VERSION) throw new Error('Unsupported dictionary cache schema.')
}

async function create(connection: SqlWriter): Promise<void> {
  const legacy = await legacyPath()
  await transactionWithLegacy(connection, legacy, async () => {
    if ((await versionOf(connection)) !== 0) return // another connection was first
    for (const statement of dictionaryTables) await connection.execute(statement)
    if (legacy) await seedFromLegacy(connection)
    await connection.execute(`PRAGMA ${DICTIONARY_SCHEMA}.user_version = ${DICTIONARY_VERSION}`)
  })
}

async function isAttached(connection: SqlWriter): Promise<boolean> {
  const attached = await connection.getAll<{ name: string }>('PRAGMA database_list')
  return attached.some(({ name }) => name === DICTIONARY_SCHEMA)
}

async function versionOf(connection: SqlWriter): Promise<number | undefined> {
  const row = await connection.getOptional<{ user_version: number }>(
    `PRAGMA ${DICTIONARY_SCHEMA}.user_version`,
  )
  return row?.user_version
}

/** ATTACH says no more of a file whose list of tables can't be read. */
const isDamaged = (error: unknown): boolean =>
  reportsDamage(error) || errorText(error).includes('unable to open database:')
