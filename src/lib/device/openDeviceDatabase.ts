import { queryOptions } from '@tanstack/react-query'
import { appEnvironment } from '@/config/appEnvironment'
import { getDeviceQueryClient } from '@/lib/query/client'
import { setAsideIfDamaged } from '@/lib/replica/damagedFile'
import { deviceStateSchema } from '@/lib/replica/schema'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { reportsDamage } from '@/platform/sql/reportsDamage'
import { whenDamaged } from '@/platform/sql/whenDamaged'

/** Whom `setAsideIfDamaged` keeps this file's damaged predecessors for. */
export const DEVICE_FILE_OWNER = 'device'

const FILE_NAME = `${encodeURIComponent(appEnvironment.storageNamespace)}-device-state.db`
/** Set once the first file was damaged. */
const fileNameKey = `${appEnvironment.storageNamespace}:device-db-filename`

let handle: Promise<SqlDatabase> | undefined

/** The database of this installation's own settings. It never talks to the server. */
export async function getDeviceDatabase(): Promise<SqlDatabase> {
  const database = await (handle ??= openDatabase())
  await getDeviceQueryClient().fetchQuery(readiness)
  return database
}

/** Replaces a damaged file at most once in a run, for the storage may spoil each new one too. */
async function openDatabase({ isDamaged = false } = {}): Promise<SqlDatabase> {
  try {
    const schema = deviceStateSchema
    let fileName = (await keyValue.getItem(fileNameKey)) ?? FILE_NAME
    if (isDamaged && (await setAsideIfDamaged(DEVICE_FILE_OWNER, { fileName, schema }))) {
      fileName = `${Date.now()}-${FILE_NAME}`
      await keyValue.setItem(fileNameKey, fileName)
    }
    const database = await sql.openDatabase({ fileName, schema, neededAtStart: true })
    await database.init()
    await deleteRetiredRows(database)
    if (!isDamaged) {
      whenDamaged(database, () => {
        handle = openDatabase({ isDamaged: true })
        handle.catch(() => {}) // the next caller hears of it
      })
    }
    return database
  } catch (error) {
    if (!isDamaged && reportsDamage(error)) return openDatabase({ isDamaged: true })
    // A handle that could not be opened once never can; the next caller gets a new one.
    handle = undefined
    throw error
  }
}

const readiness = queryOptions({
  queryKey: ['device-database-ready'],
  queryFn: async () => {
    await removeRetiredItems()
    return true
  },
  retry: false,
  networkMode: 'always',
  staleTime: Infinity,
  gcTime: Infinity,
  meta: { languageIndependent: true },
})

// The server keeps the course progress now, and videos are no longer stored for offline use.
const RETIRED_RESOURCES = ['course-progress:%', '["account-device",%,"offline-video-metadata"]']
const isRetired = (column: string) => RETIRED_RESOURCES.map(() => `${column} LIKE ?`).join(' OR ')
const RETIRED_ITEMS = ['course-progress', 'offline-videos'].map(
  (name) => `${appEnvironment.storageNamespace}:${name}:`,
)

async function deleteRetiredRows(database: SqlDatabase): Promise<void> {
  // Every start waits for this, and a read is over much sooner than a write that changes nothing.
  const found = await database.getOptional(
    `SELECT 1 FROM local_device_values WHERE ${isRetired('id')}
     UNION ALL
     SELECT 1 FROM local_device_receipts WHERE ${isRetired('resource_id')}
     LIMIT 1`,
    [...RETIRED_RESOURCES, ...RETIRED_RESOURCES],
  )
  if (!found) return
  await database.writeTransaction(async (transaction) => {
    await transaction.execute(
      `DELETE FROM local_device_receipts WHERE ${isRetired('resource_id')}`,
      RETIRED_RESOURCES,
    )
    await transaction.execute(
      `DELETE FROM local_device_values WHERE ${isRetired('id')}`,
      RETIRED_RESOURCES,
    )
  })
}

async function removeRetiredItems(): Promise<void> {
  for (const key of await keyValue.getAllKeys()) {
    if (RETIRED_ITEMS.some((prefix) => key.startsWith(prefix))) await keyValue.removeItem(key)
  }
}
