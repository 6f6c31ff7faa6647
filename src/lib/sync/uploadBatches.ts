import type { CrudTransaction } from '@powersync/common'
import { ContractError, type FaultRecovery } from '@/lib/errors/contractFault'
import { currentAccountId } from '@/lib/http/accessTokens'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { SqlDatabase } from '@/platform/sql/contract'
import { decodeCommandFault } from './commandReceipts'
import { isTerminalUploadFailure } from './commandUploadRecords'
import { SHARES_UPLOAD_POSITION } from './uploadPositions'

const TRANSACTION_LIMIT = 100
const ENTRY_LIMIT = 500
const BYTE_LIMIT = 262_144

/** The next transactions of the queue that can leave together. A large one goes alone. */
export async function nextBatch(
  database: SqlDatabase,
  boundary: number | undefined,
): Promise<CrudTransaction[]> {
  const batch: CrudTransaction[] = []
  let entries = 0
  let bytes = 0
  for await (const transaction of database.getCrudTransactions()) {
    const { crud } = transaction
    if (boundary !== undefined && (crud[0]?.clientId ?? 0) > boundary) break
    const size = 3 * JSON.stringify(crud).length
    const isFull = entries + crud.length > ENTRY_LIMIT || bytes + size > BYTE_LIMIT
    if (batch.length > 0 && isFull) break
    batch.push(transaction)
    entries += crud.length
    bytes += size
    if (batch.length >= TRANSACTION_LIMIT || entries >= ENTRY_LIMIT || bytes >= BYTE_LIMIT) break
  }
  return batch
}

const PASSING_RECOVERIES: readonly FaultRecovery[] = ['retry', 'wait', 'reauthenticate']
/** Failures that pass by themselves too, although their fault's recovery says otherwise. */
const PASSING_CODE = /^sync-http-(3\d\d|408|425|426)$/
/**
 * After these, the server is asked what it has: the answer proved nothing, or a lost right may be
 * back.
 */
const ANSWERABLE_CODES = [
  'sync-http-403',
  'state-upload-invalid-receipt',
  'invalid-upload-reconciliation',
]

/**
 * Whether the last failure of the commands at the head of the queue lets it move on. `reconcile`
 * asks the server first what it has; a failure that nothing but the learner can resolve is thrown.
 */
export async function inspectQueueHead(
  lease: StateLease,
  database: SqlDatabase,
  clientId: string,
  head: CrudTransaction,
): Promise<'send' | 'reconcile'> {
  const positions = head.crud.map((entry) => entry.clientId)
  const rows = await database.getAll<{ replication_error: string }>(
    `SELECT replication_error FROM local_state_commands
     WHERE owner = ? AND upload_client = ? AND confirmed_at IS NULL AND applied_at IS NOT NULL
       AND replication_error IS NOT NULL AND ${SHARES_UPLOAD_POSITION}`,
    [currentAccountId(), clientId, JSON.stringify(positions)],
  )
  lease.assertCurrent()
  const blocking = rows
    .filter(({ replication_error }) => !isTerminalUploadFailure(replication_error))
    .map(({ replication_error }) => decodeCommandFault(replication_error))
    .filter(({ code, recovery }) => {
      return !PASSING_RECOVERIES.includes(recovery) && !PASSING_CODE.test(code)
    })
  const unanswerable = blocking.find(({ code }) => !ANSWERABLE_CODES.includes(code))
  if (unanswerable) throw new ContractError(unanswerable)
  return blocking.length > 0 ? 'reconcile' : 'send'
}
