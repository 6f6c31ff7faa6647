import { queryOptions } from '@tanstack/react-query'
import { appEnvironment } from '@/config/appEnvironment'
import { getDeviceQueryClient } from '@/lib/query/client'
import { deviceStateSchema } from '@/lib/replica/schema'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'

const FILE_NAME = `${encodeURIComponent(appEnvironment.storageNamespace)}-device-state.db`

let handle: Promise<SqlDatabase> | undefined

/** The database of this installation's own settings. It never talks to the server. */
export async function getDeviceDatabase(): Promise<SqlDatabase> {
  const database = await (handle ??= openDatabase())
  await getDeviceQueryClient().fetchQuery(readiness(database))
  return database
}

async function openDatabase(): Promise<SqlDatabase> {
  try {
    const database = await sql.openDatabase({
      fileName: FILE_NAME,
      schema: deviceStateSchema,
      neededAtStart: true,
    })
    await database.init()
    return database
  } catch (error) {
    // A handle that could not be opened once never can; the next caller gets a new one.
    handle = undefined
    throw error
  }
}

const readiness = (database: SqlDatabase) =>
  queryOptions({
    queryKey: ['device-database-ready'],
    queryFn: async () => {
      await deleteRetiredRows(database)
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
