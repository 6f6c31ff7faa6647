import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createConsoleLogger, LogLevels, PowerSyncDatabase } from '@powersync/node'
import type { Sql } from './contract'

// Each connection is a thread of its own; two readers are enough to find out what only works on the first.
const READER_COUNT = 2

export const sql: Sql = {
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
  attachableName: async (fileName) => join(dataDirectory(), fileName),
}

/** Kept in the environment: modules loaded afresh, as after a restart, find the same files. */
function dataDirectory(): string {
  const known = process.env.PELTO_DATA_DIRECTORY
  if (known) return known
  const created = mkdtempSync(join(tmpdir(), 'pelto-data-'))
  process.env.PELTO_DATA_DIRECTORY = created
  process.once('exit', () => rmSync(created, { recursive: true, force: true }))
  // Workers of tests are ended by a signal, and without this nothing would be removed.
  process.once('SIGTERM', () => process.exit())
  return created
}
