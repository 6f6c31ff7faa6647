/*
 * Turns journal rows back into results and receipts, and checks on the way that the columns of a
 * row agree with each other. A caller either asks for the bare outcome of a command, which throws
 * if there is none, or for a receipt, which can also describe a command that still waits. Receipts
 * are loaded through the query options defined here, or decoded from rows that the caller has read
 * already. Stored inputs and results go through the decoders of the command definition, so type
 * and version have to match first.
 */
import type { QueryKey } from '@tanstack/react-query'
import { ContractError } from '@/lib/errors/contractFault'
import { queryOwner } from '@/lib/query/accountSession'
import type { StateLease } from '@/lib/state/stateRuntime'
import {
  commandReceiptKey,
  decodeCommandFault,
  invalidCommandReceipt,
  mergeCommandReceipt,
} from '@/lib/sync/commandReceipts'
import { publishCommandReplication } from '@/lib/sync/commandReplication'
import { readCommandUpload } from '@/lib/sync/commandUploadRecords'
import { PersistedCommandRejection } from '@/lib/sync/sessionCommands'
import { isTime } from '@/lib/valueChecks'
import { accountOwner, accountStore, type AccountStore } from './accountStore'
import { type AccountCommandDefinition, decodePayload } from './commandDefinition'
import { isOrderingKey } from './commandJournal'
import { decodeCommandRejection, invalidCommandRejection } from './rejectionCodec'
import type { CommandCommit, CommandReceipt, StateCommand } from './stateCommand'

type Definition<Input, Result> = AccountCommandDefinition<Input, Result>

/**
 * Belongs together with `ReceiptRow`: a column that is missing here would be undefined at run time
 * in spite of its type. The ordering key is selected as stored, so `decodeCommand` has to supply
 * the fallback.
 */
export const RECEIPT_COLUMNS = `id, operation, ordering_key, version, payload, created_at, accepted_at,
  applied_at, rejected_at, rejection, result, confirmed_at, replication_error`

export type ReceiptRow = {
  id: string
  operation: string
  ordering_key: string | null
  version: number
  payload: string
  created_at: string
  accepted_at: string | null
  applied_at: string | null
  rejected_at: string | null
  rejection: string | null
  result: string | null
  confirmed_at: string | null
  replication_error: string | null
}

/** What a command came to, read from the journal. Fails while there is nothing to tell. */
export async function readResult<Input, Result>(
  definition: Definition<Input, Result>,
  lease: StateLease,
  operationId: string,
): Promise<CommandCommit<Result>> {
  const owner = accountOwner(lease)
  const store = await accountStore(lease)
  // Only these six columns are filled, although the type promises the whole row. The rest must not
  // be read here.
  const row = await store.getOptional<ReceiptRow>(
    `SELECT operation, version, result, applied_at, rejected_at, rejection
     FROM local_state_commands WHERE id = ? AND owner = ?`,
    [operationId, owner],
  )
  lease.assertCurrent()
  // A missing row fails the first comparison too, so the code below can rely on having one.
  if (row?.operation !== definition.key || row.version !== definition.version) {
    throw unavailableResult()
  }
  // A rejection is thrown and not returned, with the stored fault and time, so that it can be told
  // apart from a result that isn't there yet.
  if (row.rejected_at) {
    if (row.applied_at || !row.rejection || !isTime(row.rejected_at)) {
      throw invalidCommandRejection()
    }
    const fault = decodeCommandRejection(row.rejection)
    throw new PersistedCommandRejection(operationId, fault, row.rejected_at)
  }
  if (row.rejection) throw invalidCommandRejection()
  // A missing result counts as unavailable only if the definition has a decoder for one. Without a
  // decoder, the applied time is enough.
  if (!row.applied_at || (definition.result && !row.result)) throw unavailableResult()
  return committed(definition, operationId, row.result, row.applied_at)
}

/** How the session caches the receipt of one command. */
export function receiptOptions<Input, Result>(
  definition: Definition<Input, Result>,
  operationId: string,
  lease: StateLease,
) {
  const { key, version } = definition
  // There is no retry, and the receipt stays cached without limit unless the caller sets another
  // `gcTime`.
  return {
    queryKey: commandReceiptKey({ id: operationId, key, version }, queryOwner()) as QueryKey,
    queryFn: () => loadReceipt(definition, lease, operationId),
    retry: false,
    networkMode: 'always',
    gcTime: Infinity,
    meta: { languageIndependent: true },
    // A load can finish after newer facts were published. Merging it with the cached receipt,
    // instead of replacing that, lets both count.
    structuralSharing: (previous: unknown, next: unknown) =>
      mergeCommandReceipt(previous as CommandReceipt | undefined, next as CommandReceipt | null),
  } as const
}

export async function loadReceipt<Input, Result>(
  definition: Definition<Input, Result>,
  lease: StateLease,
  operationId: string,
): Promise<CommandReceipt | null> {
  const owner = accountOwner(lease)
  const store = await accountStore(lease)
  const row = await store.getOptional<ReceiptRow>(
    `SELECT ${RECEIPT_COLUMNS} FROM local_state_commands WHERE id = ? AND owner = ?`,
    [operationId, owner],
  )
  return decodeReceipt(definition, lease, operationId, row, store)
}

/** Reads a journal row. Nothing when the row belongs to another kind of command, or isn't there. */
export async function decodeReceipt<Input, Result>(
  definition: Definition<Input, Result>,
  lease: StateLease,
  operationId: string,
  row: ReceiptRow | null,
  store: AccountStore,
): Promise<CommandReceipt<Result> | null> {
  // The row was read after a wait, so the lease is checked before anything is made of it.
  lease.assertCurrent()
  if (row?.operation !== definition.key) return null
  // Throws where another type gives null: the command does exist, but this definition can't be
  // trusted to read its payload.
  if (row.version !== definition.version) {
    throw versionUnavailable('This operation requires its original input/result decoder version.')
  }
  const command = decodeCommand(definition, operationId, row)
  // Without a stored acceptance time the time of reading is used, so two reads of such a row give
  // different times.
  const acceptance = Object.freeze({
    operationId,
    acceptedAt: row.accepted_at || new Date().toISOString(),
  })
  // From here on the row must fit one of three states. Rejected needs a fault, and allows neither
  // result nor confirmation. Waiting allows none of the three. Applied may have a result and a
  // confirmation, but no fault.
  if (row.rejected_at) {
    if (!row.rejection || row.result || row.confirmed_at) throw invalidCommandReceipt()
    const fault = decodeCommandRejection(row.rejection)
    const rejected = Object.freeze({ fault, rejectedAt: row.rejected_at })
    return Object.freeze({ command, acceptance, rejected })
  }
  if (row.rejection) throw invalidCommandReceipt()
  if (!row.applied_at) {
    if (row.result || row.confirmed_at) throw invalidCommandReceipt()
    return Object.freeze({ command, acceptance })
  }
  const commit = decodeCommit(definition, operationId, row, row.applied_at)
  if (row.confirmed_at) {
    // The returned value isn't used, but a failure here means that no receipt is returned for the
    // confirmed command.
    await readCommandUpload(lease, store, operationId)
  } else if (row.replication_error) {
    const error = decodeCommandFault(row.replication_error)
    // A side effect of reading: the stored error is published to the session, so a blocked upload
    // is known again after a restart. A confirmed row doesn't get here, even if it still holds an
    // old error.
    publishCommandReplication(lease, [{ id: operationId, evidence: { status: 'blocked', error } }])
  }
  lease.assertCurrent()
  return Object.freeze({ command, acceptance, committed: commit })
}

export function versionUnavailable(message: string): ContractError {
  return new ContractError({
    code: 'operation-version-unavailable',
    category: 'dependency',
    recovery: 'reconcile',
    message,
  })
}

function decodeCommand<Input, Result>(
  definition: Definition<Input, Result>,
  operationId: string,
  row: ReceiptRow,
): StateCommand {
  const times = [row.accepted_at, row.applied_at, row.rejected_at]
  // The same fallback as in the journal's SQL: a null or empty key becomes the operation name.
  const orderingKey = row.ordering_key || row.operation
  // Missing times are allowed, but a time that is present must be valid, and a row can't be both
  // applied and rejected.
  if (
    row.id !== operationId ||
    typeof row.payload !== 'string' ||
    !isTime(row.created_at) ||
    !times.every((time) => !time || isTime(time)) ||
    (row.applied_at && row.rejected_at) ||
    !isOrderingKey(orderingKey)
  ) {
    throw invalidCommandReceipt()
  }
  try {
    // Only a test, whose value is dropped. The command keeps the payload as text, and a reader
    // decodes it again.
    decodePayload(definition, row.payload)
  } catch {
    throw invalidCommandReceipt()
  }
  return Object.freeze({
    id: operationId,
    key: row.operation,
    orderingKey,
    version: row.version,
    payload: row.payload,
    createdAt: row.created_at,
  })
}

function decodeCommit<Input, Result>(
  definition: Definition<Input, Result>,
  operationId: string,
  row: ReceiptRow,
  appliedAt: string,
): CommandCommit<Result> {
  // Result and decoder must both be there or both be missing. A result of null passes, because it
  // is stored as the text "null", which isn't empty.
  if (Boolean(row.result) !== Boolean(definition.result)) throw invalidCommandReceipt()
  try {
    return committed(definition, operationId, row.result, appliedAt)
  } catch {
    throw invalidCommandReceipt()
  }
}

/**
 * Both callers make sure that there is a stored text whenever there is a decoder. Otherwise
 * parsing the empty string would throw.
 */
function committed<Input, Result>(
  { result: decode }: Definition<Input, Result>,
  operationId: string,
  stored: string | null,
  committedAt: string,
): CommandCommit<Result> {
  // Without a decoder nothing is stored, and callers are typed to expect nothing.
  const result = decode ? decode(JSON.parse(stored ?? '')) : (undefined as Result)
  return Object.freeze({ operationId, result, committedAt })
}

/**
 * Covers a missing row, another type or version, and a command that isn't applied yet. The caller
 * can't tell these apart.
 */
function unavailableResult(): Error {
  return new Error('State command result is unavailable.')
}
