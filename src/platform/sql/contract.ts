import type { CommonPowerSyncDatabase, LockContext, Schema } from '@powersync/common'

/** A SQLite file with declared tables, an upload queue and a connection to the sync service. */
export type SqlDatabase = CommonPowerSyncDatabase

export type SqlOpenOptions = {
  fileName: string
  schema: Schema
  /** The engine's own choice when absent. */
  cacheSizeKb?: number
  /**
   * Runs on every connection to the file, before anything else uses it. Two tabs of a browser share
   * one connection, so it must also be right on a connection where it ran before.
   */
  initializeConnection?: (connection: LockContext) => Promise<void>
  /** The first screen waits for it. Unless it is closed, the next start may get it ready earlier. */
  neededAtStart?: boolean
}

export type Sql = {
  /** A file can come back as it was some time ago, as on an iPhone that is set up from a backup. */
  readonly isBackedUp: boolean
  /** Doesn't wait for the file: `init` on the database does, and passes on why it can't be opened. */
  openDatabase(options: SqlOpenOptions): Promise<SqlDatabase>
  /** Deletes a file that isn't open, and its journals. */
  deleteFile(fileName: string): Promise<void>
}
