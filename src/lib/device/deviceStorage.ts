import type { LockContext } from '@powersync/common'
import { getDeviceDatabase } from './openDeviceDatabase'
import { readStoredValue, type StoredValue } from './readStoredValue'

export type DeviceStatements = Pick<LockContext, 'getOptional' | 'execute'>

export type DeviceDatabase = {
  readValue(resource: string): Promise<StoredValue | null>
  readTransaction<T>(body: (transaction: DeviceStatements) => Promise<T>): Promise<T>
  writeTransaction<T>(body: (transaction: DeviceStatements) => Promise<T>): Promise<T>
}

/** How the operations on values reach the database, and for whom. */
export type DeviceStorage = {
  database(): Promise<DeviceDatabase>
  /** Throws once the owner has ended. */
  assertCurrent(): void
  /** Turns what an older version kept under a key into the JSON text of the value. */
  legacy?(item: string): string
}

/** Device-wide values. Unlike an account's, they outlive every session. */
export const installationStorage: DeviceStorage = {
  async database() {
    const database = await getDeviceDatabase()
    return {
      readValue: (resource) => readStoredValue(database, resource),
      readTransaction: (body) => database.readTransaction(body),
      writeTransaction: (body) => database.writeTransaction(body),
    }
  },
  assertCurrent: () => {},
}
