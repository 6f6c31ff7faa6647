import { currentAccountId } from '@/lib/http/accessTokens'
import { accountState } from '@/lib/query/accountSession'
import { AppPowerSyncConnector } from '@/lib/sync/syncConnector'
import type { SqlDatabase } from '@/platform/sql/contract'
import { userDataPrefix } from './accountFiles'
import { activatePendingTimeZone } from './pendingTimeZone'
import { StateInitialization } from './stateInitialization'

/** The one account file that is open at a time. */
export const replica: {
  database: SqlDatabase | undefined
  openAccountId: string | null
  /** The account whose file is also prepared: others may read and write it now. */
  readyAccountId: string | null
  /** What the key-value entries about the open file begin with. */
  keyPrefix: string
  /** Set while signing out or clearing: nobody may open the file again meanwhile. */
  signingOut: boolean
  checkpointWait: AbortController | undefined
} = {
  database: undefined,
  openAccountId: null,
  readyAccountId: null,
  keyPrefix: userDataPrefix,
  signingOut: false,
  checkpointWait: undefined,
}

export const connector = new AppPowerSyncConnector(activatePendingTimeZone)
export const initialization = new StateInitialization(accountState)

/** Whether the account's file can be read without waiting. */
export const isReplicaOpen = (): boolean =>
  replica.readyAccountId !== null && replica.readyAccountId === currentAccountId()

/** Disconnects and closes the open file. Its data stays. */
export async function closeReplica(assertCurrent: () => void = () => {}): Promise<void> {
  const { database } = replica
  if (database) {
    await database.disconnect()
    await accountState.settleTransactions()
    assertCurrent()
    await database.close()
  }
  forgetReplica()
}

/** Lets go of a file that no longer works. */
export async function abandonReplica(): Promise<void> {
  const { database } = replica
  forgetReplica()
  await database?.close().catch(() => {})
}

export function forgetReplica(): void {
  replica.database = undefined
  replica.readyAccountId = null
  replica.openAccountId = null
}

/** Only for callers that have just awaited `initializeUserData`. */
export function openDatabase(): SqlDatabase {
  if (!replica.database) throw new Error('User data requires an active account session.')
  return replica.database
}
