import { appEnvironment } from '@/config/appEnvironment'
import { recoverAccountCommands } from '@/lib/commands/commandRecovery'
import { isDeviceWrite } from '@/lib/device/deviceOperations'
import { clearAccountDeviceData } from '@/lib/device/deviceSettings'
import { errorText } from '@/lib/errors/errorText'
import { currentAccountId } from '@/lib/http/accessTokens'
import { parseJson } from '@/lib/ids/publicIds'
import { getSessionQueryClient, accountState } from '@/lib/query/accountSession'
import { clearListSnapshots } from '@/lib/query/listSnapshots'
import { downloadAccountCheckpoint, syncLifecycle } from '@/lib/replica/accountCheckpoint'
import { accountContext } from '@/lib/replica/accountContext'
import { clearAccountReplica } from '@/lib/replica/clearAccountReplica'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import {
  closeReplica,
  connector,
  initialization,
  openDatabase,
  replica,
} from '@/lib/replica/openReplica'
import { activatePendingTimeZone, UNSENT_WORK } from '@/lib/replica/pendingTimeZone'
import { replicaExtensions } from '@/lib/replica/replicaExtensions'
import { StateReplica } from '@/lib/replica/stateReplica'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { initializeUserData } from '@/lib/replica/userData'
import { removeStartCopies } from '@/lib/startup/startCopy'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { hasPendingAccountCommands, isCommandMutation } from '@/lib/sync/sessionCommands'
import { debugFail } from '@/lib/telemetry/debugLog'
import { reloadApp } from '@/platform/app-reload'
import { keyValue } from '@/platform/key-value'
import { runNextTask } from '@/platform/next-task'
import { reportsDamage } from '@/platform/sql/reportsDamage'

const maintenance = new StateReplica(accountState, {
  open: initializeUserData,
  pull: recoverReplica,
  prepare: () => recoverAccountCommands(),
  settle: (lease) => activatePendingTimeZone(lease, openDatabase()),
  async close() {
    await settleOpening()
    await closeReplica()
    initialization.reset()
  },
  async clear() {
    await settleOpening()
    await clearAccountReplica(clearedAccountId)
  },
})

/** Whose data is being cleared: somebody else may have signed in by the time it is done. */
let clearedAccountId: string | null = null

/** Keeps the replica connected to the sync service, or disconnects it. The latest request counts. */
export async function setAccountSyncActive(active: boolean): Promise<void> {
  await syncLifecycle.request(active ? accountContext().lease : undefined)
}

/** Brings everything that the server has to the device, and applies what was waiting here. */
export async function refreshAccountData(options: { afterCurrent?: boolean } = {}): Promise<void> {
  await maintenance.synchronize(accountContext().lease, options)
}

/** Refreshes only a replica that has never been filled for this account, unless forced to. */
export async function ensureAccountData(force = false): Promise<void> {
  if (force) return refreshAccountData({ afterCurrent: true })
  const { accountId, assertCurrent } = accountContext()
  await initializeUserData()
  const restored = await keyValue.getItem(restoredKey())
  assertCurrent()
  if (restored && isSessionOf(accountId, restored)) return
  const earlierMarker = await keyValue.getItem(earlierRestoredKey())
  assertCurrent()
  if (earlierMarker !== 'restored') await refreshAccountData()
}

export async function ensureSpaceData(spaceId: string): Promise<void> {
  const id = decodePublicUuid(spaceId, 'spc_')
  if (!id) throw new Error('Invalid account learning-data identifier.')
  await ensureAccountData()
  const { assertCurrent } = accountContext()
  const space = await openDatabase().getOptional('SELECT id FROM learning_spaces WHERE id = ?', [
    id,
  ])
  assertCurrent()
  if (!space) await refreshAccountData()
}

/** Whether the account has changes that have not reached the server. */
export async function hasPendingUserData(): Promise<boolean> {
  const { accountId, assertCurrent } = accountContext()
  await initializeUserData()
  const work = await openDatabase().getOptional(UNSENT_WORK, [accountId])
  assertCurrent()
  return work !== null || hasPendingAccountCommands()
}

/** Ends the session and keeps the learner's data on the device, with what is being saved just now. */
export async function signOutPreservingUserData(signOut: () => Promise<void>): Promise<void> {
  await endsWithin(LONGEST_SAVE_MS, savesSettled())
  await leaveAccount(async () => {
    const closed = await endsWithin(LONGEST_CLOSE_MS, closeAccount())
    await signOut()
    // What hangs could come back to life under the next account. Its edits are in the file already.
    if (!closed) await reloadApp()
  })
}

async function closeAccount(): Promise<void> {
  await clearClipVersions()
  await maintenance.close()
}

async function clearClipVersions(): Promise<void> {
  try {
    await replicaExtensions().clearClipVersionSync?.()
  } catch (error) {
    // A damaged file of theirs stays so, and must not keep anybody signed in.
    if (!reportsDamage(error)) throw error
    debugFail('sync', 'clip_versions_damaged', { reason: errorText(error) })
  }
}

/** Deletes what the device holds of the learner's data. The session goes on. */
export async function clearUserData(accountId = currentAccountId()): Promise<void> {
  await leaveAccount(async () => {
    const namespace = appEnvironment.storageNamespace
    if (accountId) await clearListSnapshots(namespace, accountId)
    await clearClipVersions()
    clearedAccountId = accountId
    await maintenance.clear()
    if (!accountId) return
    await clearAccountDeviceData(accountId)
    const prefixes = ACCOUNT_ITEMS.map((name) => `${namespace}:${name}:${accountId}:`)
    for (const key of await keyValue.getAllKeys()) {
      if (prefixes.some((prefix) => key.startsWith(prefix))) await keyValue.removeItem(key)
    }
  })
}

const ACCOUNT_ITEMS = ['streak-seen', 'haptic-goal', 'recall-goal-invitation', 'course-progress']

const failedLeaves = createSnapshotStore({ count: 0 })

/** How often signing out or clearing has failed, and left a session whose work has all ended. */
export const countFailedLeaves = () => failedLeaves.getSnapshot().count
export const subscribeFailedLeaves = failedLeaves.subscribe

/** Storage that hangs must not keep anybody signed in. */
const LONGEST_SAVE_MS = 3_000
const LONGEST_CLOSE_MS = 10_000

function endsWithin(milliseconds: number, work: Promise<void>): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(false), milliseconds)
    work.then(() => resolve(true), reject).finally(() => clearTimeout(timer))
  })
}

async function savesSettled(): Promise<void> {
  const cache = getSessionQueryClient().getMutationCache()
  for (;;) {
    const saves = cache
      .findAll({ status: 'pending' })
      .filter((mutation) => isCommandMutation(mutation) || isDeviceWrite(mutation))
    if (saves.length === 0) return
    await Promise.allSettled(saves.map((save) => save.continue()))
    await new Promise<void>(runNextTask) // one save may lead to the next
  }
}

/** Ends all work of the account first, and lets nobody begin any until `work` is over. */
async function leaveAccount(work: () => Promise<void>): Promise<void> {
  syncLifecycle.invalidate()
  accountState.invalidate()
  removeStartCopies()
  getSessionQueryClient() // replaces the client of the session that has just ended
  replica.signingOut = true
  try {
    connector.cancelUploads()
    replica.checkpointWait?.abort()
    await work()
  } catch (error) {
    failedLeaves.update({ count: countFailedLeaves() + 1 })
    throw error
  } finally {
    replica.signingOut = false
  }
}

async function settleOpening(): Promise<void> {
  await syncLifecycle.settled()
  await initialization.settled()
}

async function recoverReplica(): Promise<void> {
  const { restoreKey, assertCurrent } = accountContext()
  await downloadAccountCheckpoint()
  assertCurrent()
  await keyValue.setItem(restoredKey(), restoreKey)
  assertCurrent()
  publishStudyChange({ kind: 'scope' })
  await keyValue.removeItem(earlierRestoredKey())
  await keyValue.removeItem(`${replica.keyPrefix}:local-session`)
}

const restoredKey = () => `${replica.keyPrefix}:restored-session`
const earlierRestoredKey = () => `${replica.keyPrefix}:account:20260923120000`

function isSessionOf(accountId: string, restored: string): boolean {
  const session = parseJson(restored)
  return Array.isArray(session) && session[0] === accountId && typeof session[1] === 'string'
}
