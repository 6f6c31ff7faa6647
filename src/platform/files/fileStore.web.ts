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

  return {
    readAll: async (): Promise<StoredFile[]> =>
      (await transact('readonly', (store) => store.getAll())).result,
    change: ({ put, remove }: { put?: StoredFile; remove?: FilePath }) =>
      transact('readwrite', (store) => {
        if (remove) store.delete(remove)
        if (put) store.put(put)
      }),
  }
}
