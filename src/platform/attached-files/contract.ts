/** SQLite files that a connection attaches to its own. Paths lie below the documents directory. */
export type AttachedFiles = {
  /** What to give to ATTACH, which makes the file if there is none. Its directory is made here. */
  nameOf(path: string): Promise<string>
  exists(path: string): Promise<boolean>
  /**
   * Deletes the file and its journals. No connection may have it attached. A browser keeps it
   * inside the storage of the database that attaches it, which is why that is named too.
   */
  remove(path: string, options: { attachedTo: string }): Promise<void>
}

/** The endings of the files that together are one database. */
export const DATABASE_FILE_ENDINGS = ['', '-journal', '-wal', '-shm'] as const
