import {
  createConsoleLogger,
  LogLevels,
  PowerSyncDatabase,
  WASQLiteOpenFactory,
  WASQLiteVFS,
} from '@powersync/web'
import { storedName } from './browser/storedName'
import { TabDatabase } from './browser/tabDatabase'
import type { Sql, SqlOpenOptions } from './contract'

// The build copies the engine's worker there; a bundler can't follow it into a thread of its own.
const WORKER = '/@powersync/worker.js'
// The engine's own rule. On phones and in Safari each tab has a worker and a connection of its own.
const TABS_SHARE =
  'SharedWorker' in globalThis &&
  !/Android|iPhone|iPod|iPad/i.test(navigator.userAgent) &&
  !('safari' in globalThis)
const logger = createConsoleLogger({ minLevel: LogLevels.error })

export const sql: Sql = {
  async openDatabase({ fileName, schema, cacheSizeKb, initializeConnection }) {
    const open = {
      dbFilename: await storedName(fileName),
      enableMultiTabs: TABS_SHARE,
      ...(cacheSizeKb ? { cacheSizeKb } : {}),
      // Besides the slower pool of file handles it is the only storage that can attach a second file.
      vfs: WASQLiteVFS.IDBBatchAtomicVFS,
      worker: WORKER,
    }
    const options = {
      schema,
      logger,
      factory: new PreparedConnectionFactory({ open, logger }, initializeConnection),
      sync: { worker: WORKER, logLevel: LogLevels.error },
    }
    return TABS_SHARE ? new TabDatabase(options, { fileName }) : new PowerSyncDatabase(options)
  },
}

class PreparedConnectionFactory extends WASQLiteOpenFactory {
  readonly #prepare: SqlOpenOptions['initializeConnection']

  constructor(
    options: ConstructorParameters<typeof WASQLiteOpenFactory>[0],
    prepare: SqlOpenOptions['initializeConnection'],
  ) {
    super(options)
    this.#prepare = prepare
  }

  override async openConnection() {
    const connections = await super.openConnection()
    const prepare = this.#prepare
    if (!prepare) return connections
    try {
      await connections.writer.writeLock((connection) => prepare(connection))
      return connections
    } catch (error) {
      // Nobody else gets hold of this connection, and the worker would keep it for ever.
      await connections.writer.close()
      throw error
    }
  }
}
