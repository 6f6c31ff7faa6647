/*
 * Keeps, on each command's row, how far the server has confirmed the queue entries that the
 * command produced. A command and an upload transaction needn't match one to one, so receipts
 * gather on the row until their positions cover all of the command's own. Both recorders select
 * the open rows that share a position with the upload, change them in one write under the lease,
 * and publish the evidence after that write has finished. `readCommandUpload` derives its answer
 * from the stored columns and checks the receipts again before it reports a confirmation.
 */
import { ContractError, type ContractFault, stateFault } from '@/lib/errors/contractFault'
import { currentAccountId } from '@/lib/http/accessTokens'
import { parseJson } from '@/lib/ids/publicIds'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { SqlDatabase } from '@/platform/sql/contract'
import { decodeCommandFault } from './commandReceipts'
import { type CommandReplicationEvidence, publishCommandReplication } from './commandReplication'
import { writeUnderLease } from './leasedTransactions'
import { queuedRows, replaceRefusals } from './replacedRefusals'
import { StateUploadReceiptError } from './uploadErrors'
import { positionsIdentity, requirePositions, SHARES_UPLOAD_POSITION } from './uploadPositions'
import {
  isSettledUploadConflictCode,
  readUploadReceipt,
  type StateUploadReceipt,
} from './uploadReceipts'

export type UploadRecordDatabase = Pick<
  SqlDatabase,
  'getClientId' | 'getOptional' | 'writeTransaction'
>

/** A confirmed transaction, with all the queue entries that it carried and not only this command's. */
export type CommandUploadReceipt = StateUploadReceipt & { readonly positions: readonly number[] }

/**
 * The JSON in `replication_error`: the fault itself, and for a final failure either `refused` or
 * the settling receipt with its positions.
 */
type CommandReplicationError = ContractFault & {
  readonly refused?: true
  readonly receipt?: StateUploadReceipt
  readonly positions?: readonly number[]
}

/** Why a failure is final: the change was refused, or the server settled it with a receipt. */
export type TerminalUploadFailure = { refused: true } | { receipt: StateUploadReceipt }

/**
 * `upload_ids` and `upload_receipts` hold JSON arrays as text; null receipts mean that none has
 * been recorded yet.
 */
type UploadRow = {
  id: string
  upload_ids: string
  upload_receipts: string | null
  replication_error: string | null
}

export function invalidUploadBinding(): ContractError {
  return new ContractError({
    code: 'invalid-upload-binding',
    category: 'storage',
    recovery: 'reconcile',
    message: 'The operation cannot be bound to its durable upload history.',
  })
}

/** The queue entries that a confirmed transaction carried, and the server's receipt for them. */
export type ConfirmedUpload = {
  readonly positions: readonly number[]
  readonly receipt: StateUploadReceipt
}

export function recordCommandUpload(
  lease: StateLease,
  database: UploadRecordDatabase,
  clientId: string,
  positions: readonly number[],
  receipt: StateUploadReceipt,
): Promise<void> {
  return recordCommandUploads(lease, database, clientId, [{ positions, receipt }])
}

/** Notes on every command that one of the transactions served what the server has confirmed of it. */
export async function recordCommandUploads(
  lease: StateLease,
  database: UploadRecordDatabase,
  clientId: string,
  uploads: readonly ConfirmedUpload[],
): Promise<void> {
  // Reads all receipts before the write begins, so one that throws leaves every command as it was.
  const confirmations = uploads.map(({ receipt, ...upload }): CommandUploadReceipt => {
    const positions = requirePositions([...upload.positions])
    return { ...readUploadReceipt(receipt, positionsIdentity(clientId, positions)), positions }
  })
  lease.assertCurrent()
  const owner = currentAccountId()
  if (!owner) throw new StateUploadReceiptError()
  const confirmedAt = new Date().toISOString()
  const uploaded = confirmations.flatMap(({ positions }) => positions)

  const confirmed = await writeUnderLease(lease, database, async (store) => {
    const published: { id: string; evidence: CommandReplicationEvidence }[] = []
    const rows = await store.getAll<UploadRow>(UNCONFIRMED_ROWS, [
      owner,
      clientId,
      JSON.stringify(uploaded),
    ])
    for (const row of rows) {
      const positions = requirePositions(parseJson(row.upload_ids))
      // Adds the receipts that touch this command to those it already has. With positions [4, 5,
      // 6], a transaction [4, 5] leaves it open, and a later [6, 7] completes it, although 7
      // belongs to another command.
      const receipts = confirmations
        .filter((confirmation) => positions.some((each) => confirmation.positions.includes(each)))
        .reduce(withReceipt, readReceipts(row.upload_receipts ?? '[]', clientId))
      const isCovered = covers(receipts, positions)
      const receipt = JSON.stringify(receipts)
      // A partial confirmation keeps its receipts with `confirmed_at` still null. Either way the
      // stored error is cleared, a final one included.
      await store.execute(
        `UPDATE local_state_commands SET upload_receipts = ?, confirmed_at = ?, replication_error = NULL
         WHERE id = ? AND confirmed_at IS NULL`,
        [receipt, isCovered ? confirmedAt : null, row.id],
      )
      if (isCovered) {
        published.push({ id: row.id, evidence: { status: 'confirmed', confirmedAt, receipt } })
      }
    }
    for (const row of await replaceRefusals(store, { owner, positions: uploaded })) {
      // Decoding takes the four fault fields and leaves behind the rest of the stored JSON, such
      // as `refused`.
      const error = decodeCommandFault(row.replication_error)
      published.push({ id: row.id, evidence: { status: 'blocked', error, replaced: true } })
    }
    return published
  })
  // Published after the write, so observers don't hear of a confirmation that failed to be stored.
  publishCommandReplication(lease, confirmed)
}

/** Notes why a transaction isn't confirmed. A failure that may pass never covers up a final one. */
export async function recordCommandUploadFailure(
  lease: StateLease,
  database: UploadRecordDatabase,
  clientId: string,
  positions: readonly number[],
  error: unknown,
  terminal?: TerminalUploadFailure,
): Promise<void> {
  lease.assertCurrent()
  const owner = currentAccountId()
  // Without an account or positions there is no row to note the failure on, so this returns
  // quietly, where `recordCommandUploads` throws for a missing account.
  if (!owner || positions.length === 0) return
  const cause = stateFault(error, {
    code: 'state-upload-unconfirmed',
    category: 'unknown',
    recovery: 'retry',
  })
  // A final failure offers no recovery, whatever its cause suggested: a refused 422 is stored with
  // 'none'.
  const fault: ContractFault = Object.freeze(
    terminal ? { ...cause, recovery: 'none' } : { ...cause },
  )
  const failure = { ...fault, ...terminalFields(clientId, positions, terminal) }

  const blocked = await writeUnderLease(lease, database, async (store) => {
    const list = JSON.stringify(requirePositions([...positions]))
    const rows = await store.getAll<UploadRow>(UNCONFIRMED_ROWS, [owner, clientId, list])
    // A final failure may overwrite any stored error; a passing one skips rows that already hold a
    // final one. After a refused 422, a 503 changes nothing.
    const open = rows.filter((row) => terminal || !isTerminalUploadFailure(row.replication_error))
    const unwrittenRows = terminal ? await queuedRows(store, positions) : []
    const stored = JSON.stringify({
      ...failure,
      ...(unwrittenRows.length > 0 && { unwrittenRows }),
    })
    for (const { id } of open) {
      await store.execute(
        'UPDATE local_state_commands SET replication_error = ? WHERE id = ? AND confirmed_at IS NULL',
        [stored, id],
      )
    }
    // Observers get the bare fault, without the receipt, positions or unwritten rows that are
    // stored beside it.
    return open.map(({ id }) => ({ id, evidence: { status: 'blocked', error: fault } as const }))
  })
  publishCommandReplication(lease, blocked)
}

/** Whether the server will never confirm the command with this stored `replication_error`. */
export function isTerminalUploadFailure(text: string | null): boolean {
  if (!text) return false
  const error = parseJson(text) as Partial<CommandReplicationError> | null
  // A receipt by itself doesn't make a failure final; the code must also be one of the settled
  // conflicts.
  return (
    error?.refused === true || (isSettledUploadConflictCode(error?.code) && Boolean(error?.receipt))
  )
}

type UploadStateRow = {
  upload_client: string | null
  upload_ids: string | null
  upload_receipts: string | null
  confirmed_at: string | null
  applied_at: string | null
  rejected_at: string | null
  replication_error: string | null
}

/** Whether the server has confirmed a command; if not, up to which queue entry has to be uploaded for that. */
export async function readCommandUpload(
  lease: StateLease,
  database: UploadRecordDatabase,
  commandId: string,
): Promise<
  | { status: 'unconfirmed'; through: number | null }
  | (CommandReplicationEvidence & { status: 'confirmed' })
> {
  lease.assertCurrent()
  const owner = currentAccountId()
  if (!owner) throw invalidUploadBinding()
  const row = await database.getOptional<UploadStateRow>(
    `SELECT upload_client, upload_ids, upload_receipts, confirmed_at, applied_at, rejected_at, replication_error
     FROM local_state_commands WHERE id = ? AND owner = ?`,
    [commandId, owner],
  )
  const clientId = await database.getClientId()
  // The account may have changed during the two reads, and then the row must not be judged or
  // published.
  lease.assertCurrent()
  // Positions mean something only within the queue of the client that assigned them, so a command
  // from another client's queue can't be answered here. Neither can one that was rejected or not
  // yet applied.
  if (!row?.applied_at || row.rejected_at || !row.upload_ids || row.upload_client !== clientId) {
    throw invalidUploadBinding()
  }
  const positions = requirePositions(parseJson(row.upload_ids))
  if (!row.confirmed_at) {
    if (isTerminalUploadFailure(row.replication_error)) {
      throw new ContractError(decodeCommandFault(row.replication_error ?? ''))
    }
    // The last position is the goal: for [7, 8, 9] the upload has to get through 9.
    return { status: 'unconfirmed', through: positions.at(-1) ?? null }
  }
  const receipts = row.upload_receipts ?? ''
  // `confirmed_at` isn't believed alone: it must parse as a date, and the receipts must still
  // cover every position.
  if (
    Number.isNaN(Date.parse(row.confirmed_at)) ||
    !covers(readReceipts(receipts, clientId), positions)
  ) {
    throw new StateUploadReceiptError()
  }
  const evidence = Object.freeze({
    status: 'confirmed',
    confirmedAt: row.confirmed_at,
    receipt: receipts,
  } as const)
  publishCommandReplication(lease, [{ id: commandId, evidence }])
  return evidence
}

/**
 * Takes its parameters in this order: owner, client id, and the uploaded positions as a JSON array
 * for the shared-position condition. Final failures are included, so callers that must spare them
 * filter afterwards.
 */
const UNCONFIRMED_ROWS = `
  SELECT id, upload_ids, upload_receipts, replication_error FROM local_state_commands
  WHERE owner = ? AND upload_client = ? AND confirmed_at IS NULL AND applied_at IS NOT NULL AND rejected_at IS NULL
    AND upload_ids IS NOT NULL AND ${SHARES_UPLOAD_POSITION}`

function terminalFields(
  clientId: string,
  positions: readonly number[],
  terminal: TerminalUploadFailure | undefined,
): Partial<CommandReplicationError> {
  if (!terminal) return {}
  if ('refused' in terminal) return { refused: true }
  return {
    receipt: readUploadReceipt(terminal.receipt, positionsIdentity(clientId, positions)),
    positions,
  }
}

/**
 * Derives each identity anew from the client id and the stored positions. A single item that fails
 * to read fails the whole list.
 */
function readReceipts(text: string, clientId: string): CommandUploadReceipt[] {
  const stored = parseJson(text)
  if (!Array.isArray(stored)) throw new StateUploadReceiptError()
  return stored.map((item: Partial<CommandUploadReceipt> | null) => {
    const positions = requirePositions(item?.positions)
    return { ...readUploadReceipt(item, positionsIdentity(clientId, positions)), positions }
  })
}

function withReceipt(
  receipts: CommandUploadReceipt[],
  next: CommandUploadReceipt,
): CommandUploadReceipt[] {
  // The same transaction may be reported more than once, for instance after a repeated upload; an
  // equal digest then leaves the list as it is.
  const known = receipts.find(({ key }) => key === next.key)
  if (!known) return [...receipts, next]
  // The server answered one transaction in two ways, so neither answer proves anything.
  if (known.requestDigest !== next.requestDigest) throw new StateUploadReceiptError()
  return receipts
}

function covers(receipts: readonly CommandUploadReceipt[], positions: readonly number[]): boolean {
  const confirmed = new Set(receipts.flatMap((receipt) => receipt.positions))
  // `every` is true for an empty list, so the length check keeps a command without positions from
  // counting as confirmed.
  return positions.length > 0 && positions.every((position) => confirmed.has(position))
}
