import type { SqlDatabase } from './contract'
import { reportsDamage } from './reportsDamage'

/** Calls `report` once, as soon as a statement fails because the file is damaged, also one of the sync engine. */
export function whenDamaged(database: SqlDatabase, report: () => void): void {
  let isReported = false
  const inspect = (error: unknown) => {
    if (isReported || !reportsDamage(error)) return
    isReported = true
    report()
  }
  const inspected = <T>(result: Promise<T>): Promise<T> => {
    result.catch(inspect)
    return result
  }
  // Every statement runs under one of these two locks…
  const { database: adapter } = database
  const readLock = adapter.readLock.bind(adapter)
  const writeLock = adapter.writeLock.bind(adapter)
  adapter.readLock = (work, options) => inspected(readLock(work, options))
  adapter.writeLock = (work, options) => inspected(writeLock(work, options))
  // …but for those of the sync that the tabs of a browser share. Its errors arrive as plain records.
  database.registerListener({
    statusChanged({ downloadError, uploadError }) {
      inspect(downloadError?.message)
      inspect(uploadError?.message)
    },
  })
}
