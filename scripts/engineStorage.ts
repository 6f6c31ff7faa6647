type StoredFile = { rollback: object | null; changedPages: Set<number> }
type LockCall = (this: LockedFiles, fileId: number, lockType: number) => Promise<number>
type LockedFiles = { mapIdToFile: Map<number, StoredFile>; jLock: LockCall; jUnlock: LockCall }
type Transactions = { sync(durable: boolean): Promise<void>; reset(): void }

export type EngineStorage = {
  IDBBatchAtomicVFS: { prototype: LockedFiles }
  IDBContext: { prototype: Transactions }
}

/**
 * Runs in the worker of the sync engine. The storage of @powersync/web 2.4.2 doesn't survive a write
 * that the browser refuses, as it does when the disk is full: all that follows fails with it, even
 * giving back the lock on the file, and SQLite waits for ever for an answer. Once
 * `e2e/fullDisk.test.ts` passes without this, it can go.
 */
export function surviveFailedWrites({ IDBBatchAtomicVFS, IDBContext }: EngineStorage): void {
  const SQLITE_LOCK_SHARED = 1
  const SQLITE_IOERR_LOCK = 3850
  const transactions = IDBContext.prototype
  const storage = IDBBatchAtomicVFS.prototype
  const { sync } = transactions
  const { jLock, jUnlock } = storage

  transactions.sync = async function (durable) {
    try {
      await sync.call(this, durable)
    } catch (error) {
      this.reset()
      throw error
    }
  }

  storage.jLock = async function (fileId, lockType) {
    const file = this.mapIdToFile.get(fileId)
    if (file && lockType === SQLITE_LOCK_SHARED) {
      // Left by a failed write, they would make the next one delete pages that it doesn't replace.
      file.rollback = null
      file.changedPages.clear()
    }
    try {
      return await jLock.call(this, fileId, lockType)
    } catch {
      return SQLITE_IOERR_LOCK
    }
  }

  storage.jUnlock = async function (fileId, lockType) {
    try {
      return await jUnlock.call(this, fileId, lockType)
    } catch {
      return jUnlock.call(this, fileId, lockType) // the failure is forgotten now
    }
  }
}
