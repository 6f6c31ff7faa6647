import type { CrudTransaction } from '@powersync/common'
import { ContractError } from '@/lib/errors/contractFault'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { SqlDatabase } from '@/platform/sql/contract'
import {
  type ConfirmedUpload,
  recordCommandUploadFailure,
  recordCommandUploads,
  type TerminalUploadFailure,
} from './commandUploadRecords'
import { requireUploadPolicy } from './persistentState'
import {
  findTransactionReceipt,
  sendOperations,
  sendTransactionBatch,
  type UploadRequestContext,
} from './transactionRequests'
import {
  isUploadRefusal,
  SettledUploadConflict,
  SyncHttpError,
  UploadTransactionFailure,
} from './uploadErrors'
import { prepareUploadFields } from './uploadFields'
import type { DurableUploadIdentity } from './uploadIdentity'
import { positionsIdentity, requirePositions } from './uploadPositions'
import {
  requireUploadAcceptance,
  type StateUploadOperation,
  type StateUploadReceipt,
} from './uploadReceipts'

export type UploadContext = UploadRequestContext & {
  lease: StateLease
  database: SqlDatabase
  clientId: string
}

/** A transaction that is ready to leave together with others. */
export type PreparedTransaction = {
  transaction: CrudTransaction
  operations: readonly StateUploadOperation[]
  identity: DurableUploadIdentity
  positions: readonly number[]
}

const OPERATION_LIMIT = 500

/** Uploads one queued transaction, or adds it to those that leave together. */
export async function sendTransaction(
  context: UploadContext,
  transaction: CrudTransaction,
  { prepared, reconcile }: { prepared?: PreparedTransaction[]; reconcile: boolean },
): Promise<void> {
  const { lease, database, clientId } = context
  const positions = positionsOf(transaction)
  const identity = positionsIdentity(clientId, positions)
  const queued = transaction.crud.map(uploadOperation)
  const fields = await prepareUploadFields(lease, database, clientId, positions, queued)
  lease.assertCurrent()
  const { operations } = fields

  // Its parts have keys of their own, under which nothing is done twice: no need to ask before.
  const isLargeDeletion =
    queued.length > OPERATION_LIMIT &&
    queued.every(({ op, table }) => op === 'DELETE' && table === 'vocabulary_saves')
  if ((reconcile && !isLargeDeletion) || fields.needsReconciliation) {
    await flushPrepared(context, prepared)
    const earlier = await findEarlierReceipt(context, queued, identity)
    lease.assertCurrent()
    if (!earlier && fields.error) throw new ContractError(fields.error)
    const receipt = earlier ?? (await sendReconciled(context, { queued, operations, identity }))
    lease.assertCurrent()
    await recordCommandUploads(lease, database, clientId, [{ positions, receipt }])
    return
  }
  if (prepared && !isLargeDeletion) {
    prepared.push({ transaction, operations, identity, positions })
    return
  }
  if (isLargeDeletion) await flushPrepared(context, prepared)
  const limit = isLargeDeletion ? OPERATION_LIMIT : operations.length
  for (let start = 0; start < operations.length; start += limit) {
    const part = positions.slice(start, start + limit)
    const partIdentity = positionsIdentity(clientId, part)
    const receipt = await sendAccepted(
      context,
      operations.slice(start, start + limit),
      partIdentity,
    )
    await recordCommandUploads(lease, database, clientId, [{ positions: part, receipt }])
  }
}

/** Sends the gathered transactions and forgets them. */
export async function flushPrepared(
  context: UploadContext,
  prepared: PreparedTransaction[] = [],
): Promise<void> {
  const transactions = prepared.splice(0)
  if (transactions.length > 0) await sendPrepared(context, transactions)
}

/** Notes a change that the server will never take, and lets it go. */
export async function releaseRefused(
  { lease, database, clientId }: UploadContext,
  transaction: CrudTransaction,
  failure: unknown,
): Promise<void> {
  const positions = transaction.crud.map((entry) => entry.clientId)
  const terminal: TerminalUploadFailure =
    failure instanceof SettledUploadConflict ? { receipt: failure.receipt } : { refused: true }
  await recordCommandUploadFailure(lease, database, clientId, positions, failure, terminal)
  lease.assertCurrent()
  await transaction.complete()
}

export function isFinalFailure(error: unknown): boolean {
  return error instanceof SettledUploadConflict || isUploadRefusal(error)
}

async function sendPrepared(
  context: UploadContext,
  transactions: readonly PreparedTransaction[],
): Promise<void> {
  let answer: Awaited<ReturnType<typeof sendTransactionBatch>>
  try {
    answer = await sendTransactionBatch(context, transactions)
  } catch (error) {
    // A refused envelope judges none of the changes in it, so each goes alone.
    if (isUploadRefusal(error)) return sendOneByOne(context, transactions)
    throw error
  }
  const { results, requestId } = answer
  const answered = transactions.slice(0, results.length)
  await settle(context, answered, async ({ identity }, index) =>
    requireUploadAcceptance(results[index], identity, requestId),
  )
  if (answered.length < transactions.length) {
    throw new ContractError({
      code: 'state-upload-incomplete',
      category: 'network',
      recovery: 'retry',
      message: 'Batch incomplete; remaining transactions retained.',
    })
  }
}

async function sendOneByOne(
  context: UploadContext,
  transactions: readonly PreparedTransaction[],
): Promise<void> {
  for (const transaction of transactions) {
    await settle(context, [transaction], ({ operations, identity }) =>
      sendAccepted(context, operations, identity),
    )
  }
}

/** Records the outcome of each transaction in order, and takes it off the queue. */
async function settle(
  context: UploadContext,
  transactions: readonly PreparedTransaction[],
  receiptOf: (transaction: PreparedTransaction, index: number) => Promise<StateUploadReceipt>,
): Promise<void> {
  const { lease, database, clientId } = context
  const accepted: (ConfirmedUpload & { transaction: CrudTransaction })[] = []
  // Together in one database transaction: a queue of thousands would take minutes one by one.
  const releaseAccepted = async () => {
    const uploads = accepted.splice(0)
    const last = uploads.at(-1)
    if (!last) return
    lease.assertCurrent()
    await recordCommandUploads(lease, database, clientId, uploads)
    await last.transaction.complete()
  }
  for (const [index, prepared] of transactions.entries()) {
    const { transaction, positions } = prepared
    try {
      accepted.push({ transaction, positions, receipt: await receiptOf(prepared, index) })
    } catch (error) {
      await releaseAccepted()
      if (isFinalFailure(error)) {
        await releaseRefused(context, transaction, error)
      } else if (error instanceof ContractError) {
        throw new UploadTransactionFailure(positions, error.fault)
      } else throw error
    }
  }
  await releaseAccepted()
}

async function sendReconciled(
  context: UploadContext,
  {
    queued,
    operations,
    identity,
  }: Pick<PreparedTransaction, 'operations' | 'identity'> & {
    queued: readonly StateUploadOperation[]
  },
): Promise<StateUploadReceipt> {
  try {
    return await sendAccepted(context, operations, identity)
  } catch (error) {
    if (!(error instanceof SyncHttpError) || error.status !== 409) throw error
    // The first attempt may have arrived while this one was on its way.
    const earlier = await findEarlierReceipt(context, queued, identity)
    if (!earlier) throw error
    return earlier
  }
}

/** A refused receipt look-up says nothing about the change: it counts as if nothing had been found. */
async function findEarlierReceipt(
  ...request: Parameters<typeof findTransactionReceipt>
): Promise<StateUploadReceipt | null> {
  try {
    return await findTransactionReceipt(...request)
  } catch (error) {
    if (error instanceof SyncHttpError && isUploadRefusal(error)) return null
    throw error
  }
}

async function sendAccepted(
  context: UploadContext,
  operations: readonly StateUploadOperation[],
  identity: DurableUploadIdentity,
): Promise<StateUploadReceipt> {
  const answer = await sendOperations(context, operations, identity)
  return requireUploadAcceptance(answer, identity, answer.requestId)
}

function positionsOf({ crud }: CrudTransaction): readonly number[] {
  const positions = crud.map(({ clientId }) => clientId)
  try {
    if (positions.length > 0) return requirePositions(positions)
  } catch {
    // Falls through.
  }
  throw new Error(
    'PowerSync transaction has no stable ordered identity; local changes are retained.',
  )
}

function uploadOperation(entry: CrudTransaction['crud'][number]): StateUploadOperation {
  const { op, table, id, opData, previousValues } = entry
  requireUploadPolicy(table)
  // A change travels as the whole row: the server merges rows, not columns.
  const values = op === 'PATCH' ? { ...previousValues, ...opData } : opData
  return { op, table, id, ...(values && { opData: values }) }
}
