import type { SqlDatabase, SqlOpenOptions } from '@/platform/sql/contract'

/** What layers above the replica keep in the account's file or beside it. */
export type ReplicaExtensions = {
  /**
   * How to open an account's file, with everything that is attached to it. That is suspect when a
   * statement has come to damage, and the account's own file is sound.
   */
  prepareAccountDatabase?(
    fileName: string,
    options: { isAttachmentSuspect?: boolean },
  ): Promise<Omit<SqlOpenOptions, 'schema'>>
  /** Tables of what is attached: their changes count as changes of the replica. */
  attachedTables?: readonly string[]
  removeLegacyDictionaryIndex?(database: SqlDatabase): Promise<void>
  migrateAccountDictionary?(database: SqlDatabase, assertCurrent: () => void): Promise<void>
  trimStudyCache?(): Promise<unknown>
  /** Ends the download-only sync of clip versions, and deletes what it has stored. */
  clearClipVersionSync?(): Promise<void>
}

let extensions: ReplicaExtensions = {}

/** Called while the application loads, before an account's file is opened. */
export function extendReplica(added: ReplicaExtensions): void {
  extensions = { ...extensions, ...added }
}

export const replicaExtensions = (): ReplicaExtensions => extensions
