import { createConsoleLogger, LogLevels, PowerSyncDatabase } from '@powersync/node'
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { DATABASE_FILE_ENDINGS } from '../attached-files/contract'
import { dataDirectory } from '../dataDirectory.node'
import type { Sql } from './contract'

// Each connection is a thread of its own; two readers are enough to find out what only works on the first.
const READER_COUNT = 2

export const sql: Sql = {
  isBackedUp: true,
  openDatabase: async ({ fileName, schema, cacheSizeKb, initializeConnection }) =>
    new PowerSyncDatabase({
      schema,
      logger: createConsoleLogger({ minLevel: LogLevels.error }),
      database: {
        dbFilename: fileName,
        dbLocation: dataDirectory(),
        readWorkerCount: READER_COUNT,
        initializeConnection: async (connection) => {
          if (cacheSizeKb) await connection.execute(`PRAGMA cache_size = -${cacheSizeKb}`)
          await initializeConnection?.(connection)
        },
      },
      // Looked up for each request, so that a test can hand in a client that trusts its own server.
      remoteOptions: { customFetch: (input, init) => fetch(input, init) },
    }),
  async deleteFile(fileName) {
    for (const ending of DATABASE_FILE_ENDINGS) {
      rmSync(join(dataDirectory(), fileName + ending), { force: true })
    }
  },
}
