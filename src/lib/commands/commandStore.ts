/*
 * Keeps the command journal in local_state_commands, where a row starts out waiting and ends up
 * either applied or rejected. Adding, rejecting and applying each run in one account transaction,
 * and the receipt is published only after that transaction has returned. Applying takes the first
 * waiting row by position, runs the caller's function on the same transaction, and then ties the
 * row to the upload queue entries written meanwhile. That tie relies on the queue's highest id
 * having been read before the function runs.
 */
import type { Transaction } from '@powersync/common'
import type { ContractFault } from '@/lib/errors/contractFault'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import type { StateLease } from '@/lib/state/stateRuntime'
import { publishCommandReceipt } from '@/lib/sync/commandReceipts'
import { invalidUploadBinding } from '@/lib/sync/commandUploadRecords'
import { hasPendingAccountCommands } from '@/lib/sync/sessionCommands'
import { parsePositions } from '@/lib/sync/uploadPositions'
import { utf8Length } from '@/lib/utf8Length'
import { accountOwner, accountStore, accountTransaction } from './accountStore'
import { decodeCommandRejection, invalidCommandRejection } from './rejectionCodec'
import type { CommandReceipt, StateCommand } from './stateCommand'

/** What a command may use while it is applied. Every access is checked against the lease. */
export type CommandApplyContext = {
  /** The open write transaction. Calling the database itself in here would wait for ever. */
  readonly store: Transaction
  readonly owner: string
  readonly clientId: string
  readonly commandId: string
  /** Whether anything else of the account still waits to be applied or uploaded. */
  hasPendingChanges(): Promise<boolean>
}

export type CommandApplication = (
  context: CommandApplyContext,
  command: StateCommand,
) => Promise<unknown>

/**
 * An applied outcome asks the caller to come back for the next row, since one call handles one
 * command at most. Blocked is returned only for a given target whose ordering key is excluded.
 */
export type CommandConsumeOutcome =
  | {
      readonly status: 'applied'
      readonly command: StateCommand
      readonly result: unknown
      readonly committedAt: string
      readonly acceptedAt: string
    }
  | { readonly status: 'blocked'; readonly orderingKey: string }
  | { readonly status: 'done' }

/**
 * `until` is the id of a command, while `excluded` holds ordering keys. Rows with an excluded key
 * are passed over, so commands with other keys can still be applied.
 */
export type ConsumeOptions = { until?: string; excluded: readonly string[] }

/** What the journal does to its rows. Each operation is one write transaction. */
export type StateCommandStore = {
  append(lease: StateLease, command: StateCommand): Promise<void>
  reject(lease: StateLease, command: StateCommand, fault: ContractFault): Promise<void>
  consume(
    lease: StateLease,
    apply: CommandApplication,
    options: ConsumeOptions,
  ): Promise<CommandConsumeOutcome>
}

export const stateCommandStore: StateCommandStore = { append, reject, consume }

/**
 * Limit for the serialized fault, counted in UTF-8 bytes and not in characters. A text of exactly
 * 65,536 bytes still passes.
 */
const REJECTION_BYTES = 65_536

// Rows from before there were ordering keys have none.
const ORDERING_KEY = "COALESCE(NULLIF(ordering_key, ''), operation)"
/**
 * Also guards the update in `reject`, so a row that already has either time can't be rejected by
 * it.
 */
const WAITING = 'applied_at IS NULL AND rejected_at IS NULL'
/** The highest id that the upload queue ever gave: what comes after it belongs to the next command. */
const QUEUE_BOUNDARY = "COALESCE((SELECT seq FROM main.sqlite_sequence WHERE name = 'ps_crud'), 0)"
/**
 * The ordering key is selected with its fallback already worked out, so `isSameCommand` compares
 * the same key that the ordering uses.
 */
const COMMAND_COLUMNS = `id, operation, ${ORDERING_KEY} AS ordering_key, version, payload, created_at, accepted_at`

type CommandRow = {
  id: string
  operation: string
  ordering_key: string
  version: number
  payload: string
  created_at: string
  accepted_at: string | null
}

/**
 * Can be repeated with the same command: the second call adds no row, and publishes the acceptance
 * time of the first.
 */
async function append(lease: StateLease, command: StateCommand): Promise<void> {
  const owner = accountOwner(lease)
  const acceptedAt = await accountTransaction(lease, async (store) => {
    const { id, key, orderingKey, version, payload, createdAt } = command
    const now = new Date().toISOString()
    // The new position is one above the owner's highest, so the first row gets 1, and after a
    // highest position of 7 comes 8. The check for an existing row looks at the id alone, whoever
    // owns it.
    const added = await store.getOptional(
      `INSERT INTO local_state_commands
         (id, owner, operation, ordering_key, position, version, payload, created_at, accepted_at)
       SELECT ?, ?, ?, ?, 1 + COALESCE(
         (SELECT position FROM local_state_commands WHERE owner = ? ORDER BY position DESC LIMIT 1),
         0), ?, ?, ?, ?
       WHERE NOT EXISTS (SELECT 1 FROM local_state_commands WHERE id = ?)
       RETURNING id`,
      [id, owner, key, orderingKey, owner, version, payload, createdAt, now, id],
    )
    // RETURNING yields a row only if the insert took place. Otherwise the id is taken, and the
    // stored row has to be compared.
    if (added) return now
    const row = await store.getOptional<CommandRow>(
      `SELECT ${COMMAND_COLUMNS} FROM local_state_commands WHERE id = ? AND owner = ?`,
      [id, owner],
    )
    // An id held by another owner isn't found here, and fails just like one that was reused with
    // different content.
    if (!row || !isSameCommand(row, command)) {
      throw new Error('State command ID was reused with another payload.')
    }
    return row.accepted_at || now
  })
  publish({ command, acceptance: { operationId: command.id, acceptedAt } })
}

/**
 * Only a command that is in the journal with the same content can be rejected. The first rejection
 * stands: a later call publishes the stored fault and time, not its own.
 */
async function reject(
  lease: StateLease,
  command: StateCommand,
  fault: ContractFault,
): Promise<void> {
  const owner = accountOwner(lease)
  const text = JSON.stringify(fault)
  // Checked before the transaction opens, so a fault that is too large leaves the row waiting.
  if (utf8Length(text) > REJECTION_BYTES) throw invalidCommandRejection()
  const now = new Date().toISOString()
  const outcome = await accountTransaction(lease, async (store) => {
    const row = await store.getOptional<
      CommandRow & {
        applied_at: string | null
        rejected_at: string | null
        rejection: string | null
      }
    >(
      `SELECT ${COMMAND_COLUMNS}, applied_at, rejected_at, rejection
       FROM local_state_commands WHERE id = ? AND owner = ?`,
      [command.id, owner],
    )
    if (!row || !isSameCommand(row, command)) throw invalidCommandRejection()
    // Returning nothing also keeps a rejection from being published for a command that was
    // applied.
    if (row.applied_at) return undefined // too late: the change is in the replica
    const rejectedAt = row.rejected_at || now
    if (row.rejected_at && !row.rejection) throw invalidCommandRejection()
    if (!row.rejected_at) {
      await store.execute(
        `UPDATE local_state_commands SET rejected_at = ?, rejection = ? WHERE id = ? AND ${WAITING}`,
        [now, text, command.id],
      )
    }
    // A row without an acceptance time borrows the time of its rejection, because a receipt must
    // have one.
    return {
      acceptedAt: row.accepted_at || rejectedAt,
      rejected: {
        fault: row.rejection ? decodeCommandRejection(row.rejection) : fault,
        rejectedAt,
      },
    }
  })
  if (!outcome) return
  const { acceptedAt, rejected } = outcome
  publish({ command, acceptance: { operationId: command.id, acceptedAt }, rejected })
}

/**
 * Applies at most one command, so callers repeat it to work through the journal. If `apply`
 * throws, the row isn't marked and no receipt is published.
 */
async function consume(
  lease: StateLease,
  apply: CommandApplication,
  { until, excluded }: ConsumeOptions,
): Promise<CommandConsumeOutcome> {
  const owner = accountOwner(lease)
  // Fetched before the transaction opens, because the database itself must not be called from
  // inside it.
  const clientId = await (await accountStore(lease)).getClientId()
  const outcome = await accountTransaction(lease, async (store): Promise<CommandConsumeOutcome> => {
    // The boundary has to be read before `apply` writes anything, or the command's own queue
    // entries would fall below it and not be bound.
    const row = await store.getOptional<CommandRow & { boundary: number }>(
      `SELECT ${COMMAND_COLUMNS}, ${QUEUE_BOUNDARY} AS boundary FROM local_state_commands
       WHERE owner = ? AND ${WAITING}
         AND ${ORDERING_KEY} NOT IN (SELECT value FROM json_each(?))
       ORDER BY position, id LIMIT 1`,
      [owner, JSON.stringify(excluded)],
    )
    // The target matters only when it isn't next in line. With A and B waiting and `until` at B, A
    // is found first, B is still open, and A is applied. If B was applied already, the answer is
    // done, even though A still waits.
    if (until !== undefined && row?.id !== until) {
      const ended = await targetOutcome(store, { until, owner, excluded })
      if (ended) return ended
    }
    if (!row) return { status: 'done' }
    const { boundary } = row
    // An id beyond the safe integer range could no longer be compared exactly, and would bind the
    // wrong entries.
    if (!Number.isSafeInteger(boundary) || boundary < 0) throw invalidUploadBinding()
    const command = commandOf(row)
    const context: CommandApplyContext = {
      store,
      owner,
      clientId,
      commandId: command.id,
      hasPendingChanges: () => hasPendingChanges(lease, store, owner, command.id),
    }
    const result = await apply(context, command)
    // The session may have ended while `apply` was running, and then the command must not be
    // marked.
    lease.assertCurrent()
    const committedAt = new Date().toISOString()
    await markApplied(store, command.id, { committedAt, clientId, boundary })
    const acceptedAt = row.accepted_at || committedAt
    return { status: 'applied', command, result, committedAt, acceptedAt }
  })
  if (outcome.status === 'applied') {
    const { command, result, committedAt, acceptedAt } = outcome
    const operationId = command.id
    publish({
      command,
      acceptance: { operationId, acceptedAt },
      committed: Object.freeze({ operationId, result, committedAt }),
    })
  }
  return outcome
}

/** Whether there is nothing left to do for the command up to which the journal is to be applied. */
async function targetOutcome(
  store: Transaction,
  { until, owner, excluded }: { until: string; owner: string; excluded: readonly string[] },
): Promise<CommandConsumeOutcome | undefined> {
  const target = await store.getOptional<{
    applied_at: string | null
    rejected_at: string | null
    ordering_key: string
  }>(
    `SELECT applied_at, rejected_at, ${ORDERING_KEY} AS ordering_key
     FROM local_state_commands WHERE id = ? AND owner = ?`,
    [until, owner],
  )
  // The caller waits for a command that should be in the journal, so a missing row is an error and
  // not the same as done.
  if (!target) throw new Error('State command acceptance is missing.')
  if (target.applied_at || target.rejected_at) return { status: 'done' }
  const orderingKey = target.ordering_key
  // An excluded target would never be selected, so the caller is told which key holds it up.
  // Undefined means that the work goes on.
  return excluded.includes(orderingKey) ? { status: 'blocked', orderingKey } : undefined
}

/** Marks the command as applied, and binds it to what it has added to the upload queue. */
async function markApplied(
  store: Transaction,
  commandId: string,
  applied: { committedAt: string; clientId: string; boundary: number },
): Promise<void> {
  const { committedAt, clientId, boundary } = applied
  // Writes the mark together with the ids above the boundary, in ascending order. With a boundary
  // of 40 and entries 41 and 42, the row gets [41,42], and the same list is returned. It can run
  // twice, as it doesn't require the row to be unapplied.
  const bind = async (hasChanges: boolean) => {
    const row = await store.getOptional<{ upload_ids: string }>(
      `UPDATE local_state_commands
       SET applied_at = ?, upload_client = ?, upload_has_changes = ?,
         upload_ids = (SELECT json_group_array(id ORDER BY id) FROM ps_crud WHERE id > ?)
       WHERE id = ? AND rejected_at IS NULL
       RETURNING upload_ids`,
      [committedAt, clientId, hasChanges ? 1 : 0, boundary, commandId],
    )
    return parsePositions(row?.upload_ids ?? '') ?? []
  }
  if ((await bind(true)).length > 0) return
  // Without an entry of its own, the server could never confirm the command.
  await store.execute('INSERT INTO state_operation_markers (id, protocol_version) VALUES (?, 1)', [
    commandId,
  ])
  // The second run replaces the empty list of the first. The marker must have produced exactly one
  // entry, and the 0 in `upload_has_changes` records that this entry carries no change of the
  // command itself.
  if ((await bind(false)).length !== 1) throw invalidUploadBinding()
}

/**
 * Reads through the open transaction, so queue entries that the running `apply` has already
 * written count as pending too. The command's own journal row is left out, as it is still waiting
 * at this point.
 */
async function hasPendingChanges(
  lease: StateLease,
  store: Transaction,
  owner: string,
  commandId: string,
): Promise<boolean> {
  lease.assertCurrent()
  const { pending } = await store.get<{ pending: number }>(
    `SELECT EXISTS (SELECT 1 FROM ps_crud)
       OR EXISTS (SELECT 1 FROM local_state_commands WHERE owner = ? AND ${WAITING} AND id <> ?)
       AS pending`,
    [owner, commandId],
  )
  lease.assertCurrent()
  // SQLite gives 1 or 0 for the OR. Only if the database has nothing pending are the session's
  // commands asked.
  return pending === 1 || hasPendingAccountCommands(getSessionQueryClient(), commandId)
}

function commandOf(row: CommandRow): StateCommand {
  return Object.freeze({
    id: row.id,
    key: row.operation,
    orderingKey: row.ordering_key,
    version: row.version,
    payload: row.payload,
    createdAt: row.created_at,
  })
}

/**
 * The id isn't compared, because the row was looked up by it. Payloads are compared as text, so
 * the same JSON with its keys in another order counts as a different command.
 */
function isSameCommand(row: CommandRow, command: StateCommand): boolean {
  const stored = commandOf(row)
  return (
    stored.key === command.key &&
    stored.orderingKey === command.orderingKey &&
    stored.version === command.version &&
    stored.payload === command.payload &&
    stored.createdAt === command.createdAt
  )
}

/**
 * The freeze is shallow: it covers the receipt and its acceptance, but not what a result refers
 * to.
 */
function publish(receipt: CommandReceipt): void {
  Object.freeze(receipt.acceptance)
  publishCommandReceipt(getSessionQueryClient(), queryOwner(), Object.freeze(receipt))
}
