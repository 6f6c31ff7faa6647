import { createConsoleLogger, LogLevels, type RawQueryResult } from '@powersync/common'
import {
  ANDROID_DATABASE_PATH,
  getDylibPath,
  IOS_LIBRARY_PATH,
  open,
  type DB,
  type Scalar,
} from '@op-engineering/op-sqlite'
import { DATABASE_FILE_ENDINGS } from '../attached-files/contract'
import type { Sql, SqlOpenOptions } from './contract'
import { ConnectionPool, Statements, type Connection } from './phone/connectionPool'
import { PhoneDatabase } from './phone/phoneDatabase'

const onAppleDevice = process.env.EXPO_OS === 'ios'
const location: string = onAppleDevice ? IOS_LIBRARY_PATH : ANDROID_DATABASE_PATH

export const sql: Sql = {
  isBackedUp: true,
  openDatabase: async ({ schema, ...options }) =>
    new PhoneDatabase({
      schema,
      logger: createConsoleLogger({ minLevel: LogLevels.error }),
      opened: new ConnectionPool(options.fileName, () => connect(options)),
    }),
  async deleteFile(fileName) {
    // The library deletes only what it has open, and one file at a time.
    for (const ending of DATABASE_FILE_ENDINGS) open({ name: fileName + ending, location }).delete()
  },
}

async function connect(options: Omit<SqlOpenOptions, 'schema'>): Promise<Connection> {
  const database = open({ name: options.fileName, location })
  try {
    return await prepare(database, options)
  } catch (error) {
    database.close()
    throw error
  }
}

async function prepare(
  database: DB,
  { cacheSizeKb, initializeConnection }: Omit<SqlOpenOptions, 'schema'>,
): Promise<Connection> {
  loadEngine(database)
  const connection: Connection = {
    // The same record but for blobs, which no table has.
    executeRaw: (query, params) =>
      database.executeRaw(query, params as Scalar[]) as Promise<RawQueryResult>,
    close: () => database.close(),
  }
  await connection.executeRaw('PRAGMA busy_timeout = 30000')
  // SQLite finds no folder for temporary files on Android before version 13.
  await connection.executeRaw('PRAGMA temp_store = MEMORY')
  if (cacheSizeKb) await connection.executeRaw(`PRAGMA cache_size = -${cacheSizeKb}`)
  await initializeConnection?.(new Statements(connection))
  // Last, since it also concerns the files that have been attached by now.
  await connection.executeRaw('PRAGMA journal_mode = WAL')
  return connection
}

/** The sync engine's own part of SQLite, which the native build packages beside the application. */
function loadEngine(database: DB): void {
  const path = onAppleDevice
    ? getDylibPath('co.powersync.sqlitecore', 'powersync-sqlite-core')
    : 'libpowersync'
  database.loadExtension(path, 'sqlite3_powersync_init')
}
