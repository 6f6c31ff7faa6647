import { storedName } from '../sql/browser/storedName'
import { DATABASE_FILE_ENDINGS, type AttachedFiles } from './contract'

export const attachedFiles: AttachedFiles = {
  nameOf: storedName,
  // Files get here through SQLite alone, so there is none that an earlier installation has left.
  exists: async () => false,
  // SQLite has no statement that deletes a file, so this is done where the engine keeps its pages.
  async remove(path, { attachedTo }) {
    const { pathname } = new URL(await storedName(path), 'file://')
    const storage = await settled(indexedDB.open(await storedName(attachedTo)))
    try {
      const transaction = storage.transaction(['metadata', 'blocks'], 'readwrite')
      for (const name of DATABASE_FILE_ENDINGS.map((ending) => pathname + ending)) {
        transaction.objectStore('metadata').delete(name)
        transaction
          .objectStore('blocks')
          .delete(IDBKeyRange.bound([name, -Infinity], [name, Infinity]))
      }
      await new Promise((resolve, reject) => {
        transaction.oncomplete = resolve
        transaction.onabort = () => reject(transaction.error)
      })
    } finally {
      storage.close()
    }
  },
}

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}
