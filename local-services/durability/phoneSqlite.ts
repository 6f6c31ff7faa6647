// The phone's SQLite library, as far as the application uses it, over the one for Node.js. Devices of
// tests thereby run what a phone runs. They also start fast: the engine's way for Node.js needs threads.
import Database from 'better-sqlite3'
import { join } from 'node:path'

export const ANDROID_DATABASE_PATH = process.env.PELTO_DATA_DIRECTORY

export function open({ name, location }: { name: string; location: string }) {
  const database = new Database(join(location, name))
  return {
    loadExtension(_: string, entryPoint: string) {
      // Its types don't know of the second argument.
      const args = [process.env.PELTO_SQLITE_EXTENSION, entryPoint] as unknown as [string]
      database.loadExtension(...args)
    },
    async executeRaw(query: string, parameters: unknown[] = []) {
      const statement = database.prepare<unknown[]>(query)
      if (statement.reader) {
        const rawRows = statement.raw().all(parameters)
        return {
          rowsAffected: 0,
          rawRows,
          columnNames: statement.columns().map(({ name }) => name),
        }
      }
      const { changes, lastInsertRowid } = statement.run(parameters)
      const insertId = Number(lastInsertRowid)
      return { rowsAffected: changes, insertId, rawRows: [], columnNames: [] }
    },
    close: () => void database.close(),
  }
}

// Asked for on an iPhone only.
export const IOS_LIBRARY_PATH = ''
export const getDylibPath = () => ''
