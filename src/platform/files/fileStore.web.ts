import type { FilePath } from './contract'

export type StoredFile = {
  path: FilePath
  /** A blob stays on the disk until it is read. A text is in memory, and can be read at once. */
  content: Blob | string
  size: number
  modifiedAt: number
}

const STORE = 'files'

/** Where a browser keeps files from one visit to the next. Changes are applied in their order. */
export function openFileStore() {
  const database = new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('pelto-files', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(STORE, { keyPath: 'path' })
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

  async function transact<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => T) {
    const transaction = (await database).transaction(STORE, mode)
    const result = work(transaction.objectStore(STORE))
    await new Promise((resolve, reject) => {
      transaction.oncomplete = resolve
      transaction.onabort = () => reject(transaction.error)
    })
    return result
  }

  const change = ({ put, remove }: { put?: StoredFile; remove?: FilePath }) =>
    transact('readwrite', (store) => {
      if (remove) store.delete(remove)
      if (put) store.put(put)
    })

  return {
    readAll: async (): Promise<StoredFile[]> =>
      (await transact('readonly', (store) => store.getAll())).result,
    change,
    /** False in a private window of Safari, which refuses every blob. A full disk is no such refusal. */
    async keepsBlobs(): Promise<boolean> {
      const path: FilePath = 'cache/probe'
      try {
        await change({ put: { path, content: new Blob(), size: 0, modifiedAt: 0 } })
        await change({ remove: path })
        return true
      } catch (error) {
        return error instanceof DOMException && error.name === 'QuotaExceededError'
      }
    },
  }
}
