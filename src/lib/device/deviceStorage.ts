import type { LockContext } from '@powersync/common'
import { getDeviceDatabase } from './openDeviceDatabase'

export type DeviceStatements = Pick<LockContext, 'getOptional' | 'execute'>

export type DeviceDatabase = Pick<LockContext, 'getOptional'> & {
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
  database: getDeviceDatabase,
  assertCurrent: () => {},
}
