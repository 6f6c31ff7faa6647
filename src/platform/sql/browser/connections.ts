import { createConsoleLogger, LogLevels, WASQLiteOpenFactory, WASQLiteVFS } from '@powersync/web'
import type { SqlOpenOptions } from '../contract'

/** A file by the name that the browser keeps it under. */
export type StoredFile = { dbFilename: string; cacheSizeKb?: number }

type Connections = ReturnType<WASQLiteOpenFactory['openConnection']>

// The build copies the engine's worker there; a bundler can't follow it into a thread of its own.
export const WORKER = '/@powersync/worker.js'
// The engine's own rule. On phones and in Safari each tab has a worker and a connection of its own.
export const TABS_SHARE =
  'SharedWorker' in globalThis &&
  !/Android|iPhone|iPod|iPad/i.test(navigator.userAgent) &&
  !('safari' in globalThis)
export const logger = createConsoleLogger({ minLevel: LogLevels.error })

const ahead = new Map<string, Connections>()

/**
 * Starts a file's worker and has it load the engine, which is most of the time that opening takes.
 * No statement runs until somebody opens the file, and is given this connection.
 */
export function connectAhead(file: StoredFile): void {
  const connect = async () => new WASQLiteOpenFactory(optionsOf(file)).openConnection()
  const connections = connect()
  ahead.set(file.dbFilename, connections)
  connections.catch(() => ahead.delete(file.dbFilename)) // whoever opens it tries again
}

export class PreparedConnectionFactory extends WASQLiteOpenFactory {
  readonly #name: string
  readonly #prepare: SqlOpenOptions['initializeConnection']

  constructor(file: StoredFile, prepare: SqlOpenOptions['initializeConnection']) {
    super(optionsOf(file))
    this.#name = file.dbFilename
    this.#prepare = prepare
  }

  override async openConnection() {
    const waiting = ahead.get(this.#name)
    ahead.delete(this.#name)
    const connections = await (waiting ?? super.openConnection())
    const prepare = this.#prepare
    if (!prepare) return connections
    try {
      await connections.writer.writeLock((connection) => prepare(connection))
      return connections
    } catch (error) {
      // Nothing else refers to this connection, so the worker would keep it open for ever.
      await connections.writer.close()
      throw error
    }
  }
}

const optionsOf = ({ dbFilename, cacheSizeKb }: StoredFile) => ({
  logger,
  open: {
    dbFilename,
    enableMultiTabs: TABS_SHARE,
    ...(cacheSizeKb ? { cacheSizeKb } : {}),
    // Besides the slower pool of file handles it is the only storage that can attach a second file.
    vfs: WASQLiteVFS.IDBBatchAtomicVFS,
    worker: WORKER,
  },
})
