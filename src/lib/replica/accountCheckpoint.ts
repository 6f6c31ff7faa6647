import type { CheckpointRequest } from '@powersync/common'
import { ContractError } from '@/lib/errors/contractFault'
import {
  getSessionQueryClient,
  queryGuard,
  queryOwner,
  accountState,
} from '@/lib/query/accountSession'
import { StateLifecycle } from '@/lib/state/stateLifecycle'
import { StateContract } from '@/lib/sync/stateContract'
import { debugLog } from '@/lib/telemetry/debugLog'
import { crypto } from '@/platform/crypto'
import type { SqlDatabase } from '@/platform/sql/contract'
import { accountContext } from './accountContext'
import { connector, replica } from './openReplica'
import { initializeUserData } from './userData'

/** Proof of a completed download. */
export type AccountCheckpoint = Readonly<{ checkpoint: string }>

/** Connects the replica to the sync service while somebody wants it. */
export const syncLifecycle = new StateLifecycle({
  resume: (lease) =>
    accountState.run(lease, async () => {
      await initializeUserData()
      lease.assertCurrent()
      await replica.database?.connect(connector, { checkpointMode: 'requests' })
    }),
  async suspend() {
    await replica.database?.disconnect()
  },
  cancel: () => replica.checkpointWait?.abort(),
})

/** Waits until everything that the server has now is here too. Callers share one wait. */
export async function downloadAccountCheckpoint(): Promise<AccountCheckpoint> {
  const { lease, assertCurrent } = accountContext()
  const client = getSessionQueryClient()
  const guard = queryGuard()
  await initializeUserData()
  guard()
  const checkpoint = await client.fetchQuery({
    queryKey: ['state-account-checkpoint-request', ...queryOwner()],
    queryFn: () =>
      accountState.run(lease, () => syncLifecycle.run(lease, waitForAccountDownloadCheckpoint)),
    retry: false,
    networkMode: 'always',
    staleTime: 0,
    gcTime: Infinity,
    meta: { languageIndependent: true },
  })
  guard()
  assertCurrent()
  return checkpoint
}

async function waitForAccountDownloadCheckpoint(): Promise<AccountCheckpoint> {
  const { sessionId, assertCurrent } = accountContext()
  const wait = new AbortController()
  replica.checkpointWait = wait
  const startedAt = Date.now()
  const database = replica.database!
  try {
    const { count: pendingChanges } = await database.getUploadQueueStats()
    assertCurrent()
    debugLog('sync', 'download_checkpoint_started', { pendingChanges })
    const credentials = await unlessAborted(wait.signal, connector.fetchCredentials())
    assertCurrent()
    if (!credentials) throw credentialsUnavailable()
    const request = await unlessAborted(wait.signal, database.requestCheckpoint())
    await waitUntilApplied(database, request, wait.signal)
    assertCurrent()
    const { downloadError } = database.currentStatus
    if (downloadError) throw downloadError
    await waitForSession(database, sessionId, wait.signal)
    assertCurrent()
    debugLog('sync', 'download_checkpoint_applied', { elapsedMs: Date.now() - startedAt })
    return Object.freeze({ checkpoint: `powersync-request:${crypto.randomUuid()}` })
  } catch (error) {
    assertCurrent()
    throw wait.signal.aborted ? refreshCancelled() : error
  } finally {
    wait.abort()
    if (replica.checkpointWait === wait) replica.checkpointWait = undefined
  }
}

/**
 * The engine remembers a failed upload until it uploads something itself, also when the changes have
 * left by another way meanwhile. While nothing is queued, that error says nothing about this wait.
 */
async function waitUntilApplied(
  database: SqlDatabase,
  request: CheckpointRequest,
  signal: AbortSignal,
): Promise<void> {
  const { count } = await database.getUploadQueueStats()
  if (count === 0) {
    await database.waitForStatus(
      ({ connected, connecting, downloadError }) =>
        request.hasSynced || downloadError || !(connected || connecting),
      signal,
    )
  }
  if (!request.hasSynced) await request.waitForSync({ signal }).catch(throwCause)
}

/** The server confirms, by a row, that this session is served under the contract of this build. */
async function waitForSession(
  database: SqlDatabase,
  sessionId: string,
  signal: AbortSignal,
): Promise<void> {
  const sessions = database.watch(
    'SELECT id FROM sync_login_sessions WHERE session_id = ? AND state_contract = ?',
    [sessionId, StateContract.contract],
    { signal },
  )
  for await (const { array } of sessions) if (array.length > 0) return
  throw new Error('Session authorization or the required state contract has not synchronized.')
}

function unlessAborted<T>(signal: AbortSignal, pending: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(refreshCancelled())
    if (signal.aborted) abort()
    signal.addEventListener('abort', abort, { once: true })
    pending.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort))
  })
}

/** The engine wraps what went wrong, and with it the fault that says what helps. */
function throwCause(error: unknown): never {
  throw error instanceof Error && error.cause instanceof Error ? error.cause : error
}

const refreshCancelled = () =>
  new ContractError({
    code: 'account-refresh-cancelled',
    category: 'cancelled',
    recovery: 'none',
    message: 'Account checkpoint observation ended with its sync lifecycle.',
  })

const credentialsUnavailable = () =>
  new ContractError({
    code: 'sync-credentials-unavailable',
    category: 'authorization',
    recovery: 'reauthenticate',
    message: 'Account recovery requires current sync credentials.',
  })
