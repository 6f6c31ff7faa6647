import {
  DBAdapter,
  LockContext,
  type BatchedUpdateNotification,
  type DBLockOptions,
  type RawQueryResult,
} from '@powersync/common'
import { Semaphore, timeoutSignal } from '@powersync/shared-internals'

export type Connection = {
  executeRaw(query: string, params?: unknown[]): Promise<RawQueryResult>
  close(): void
}

const READER_COUNT = 3

/** One connection that writes and a few that read meanwhile. */
export class ConnectionPool extends DBAdapter {
  readonly name: string
  readonly #connect: () => Promise<Connection>
  #connections: Promise<Connections> | undefined

  constructor(name: string, connect: () => Promise<Connection>) {
    super()
    this.name = name
    this.#connect = connect
  }

  async readLock<T>(work: (tx: LockContext) => Promise<T>, options?: DBLockOptions): Promise<T> {
    const { readers } = await this.#open()
    const { item, release } = await readers.requestOne(timeoutSignal(options?.timeoutMs))
    try {
      return await work(new ReadingStatements(item))
    } finally {
      release()
    }
  }

  async writeLock<T>(work: (tx: LockContext) => Promise<T>, options?: DBLockOptions): Promise<T> {
    const { writer } = await this.#open()
    const { item, release } = await writer.requestOne(timeoutSignal(options?.timeoutMs))
    try {
      return await work(new Statements(item))
    } finally {
      try {
        await this.#announceChanges(item)
      } finally {
        release()
      }
    }
  }

  async refreshSchema(): Promise<void> {
    const { writer, readers } = await this.#open()
    for (const pool of [writer, readers]) {
      const { items, release } = await pool.requestAll()
      try {
        // SQLite reads the tables anew when it next prepares a statement on them.
        for (const connection of items) {
          await connection.executeRaw("PRAGMA table_info('sqlite_master')")
        }
      } finally {
        release()
      }
    }
  }

  async close(): Promise<void> {
    const { writer, readers } = await this.#open()
    for (const pool of [readers, writer]) {
      const { items, release } = await pool.requestAll()
      for (const connection of items) connection.close()
      release()
    }
  }

  #open(): Promise<Connections> {
    this.#connections ??= this.#connectAll()
    return this.#connections
  }

  async #connectAll(): Promise<Connections> {
    // The writer first: it creates the file, which the readers then find.
    const writer = await this.#connect()
    const readers: Connection[] = []
    try {
      await writer.executeRaw("SELECT powersync_update_hooks('install')")
      while (readers.length < READER_COUNT) readers.push(await this.#connect())
    } catch (error) {
      for (const connection of [...readers, writer]) connection.close()
      throw error
    }
    return { writer: new Semaphore([writer]), readers: new Semaphore(readers) }
  }

  async #announceChanges(writer: Connection): Promise<void> {
    const { rawRows } = await writer.executeRaw("SELECT powersync_update_hooks('get')")
    const tables = JSON.parse(String(rawRows[0]?.[0] ?? '[]')) as string[]
    if (tables.length === 0) return
    const changes: BatchedUpdateNotification = { tables }
    this.iterateListeners((listener) => listener.tablesUpdated?.(changes))
  }
}

type Connections = { writer: Semaphore<Connection>; readers: Semaphore<Connection> }

/** What is handed out with a lock on a connection. */
export class Statements extends LockContext {
  readonly #connection: Connection

  constructor(connection: Connection) {
    super()
    this.#connection = connection
  }

  executeRaw(query: string, params?: unknown[]): Promise<RawQueryResult> {
    return this.#connection.executeRaw(query, params)
  }
}

/**
 * @powersync/common 2.3.1 begins to read as it begins to write: readers would wait for the writer, and
 * it for them. Once it reads with a plain "BEGIN", this can go.
 */
class ReadingStatements extends Statements {
  override executeRaw(query: string, params?: unknown[]): Promise<RawQueryResult> {
    return super.executeRaw(query === 'BEGIN IMMEDIATE' ? 'BEGIN' : query, params)
  }
}
