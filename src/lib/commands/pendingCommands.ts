/*
 * Builds the list of one command type's unconfirmed commands for the signed-in account. A load
 * reads the journal, ties each row it can decode to a cached receipt and an operation, and returns
 * records. A projection then merges those records with receipts and running mutations, and drops
 * what is over. The projection also runs alone whenever the session reports a change, so it has to
 * cope with its own earlier output. The shared guard fails both once the session or the lease has
 * ended.
 */
import { hashKey, type QueryClient } from '@tanstack/react-query'
import { ContractError } from '@/lib/errors/contractFault'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import type { ReadContract } from '@/lib/query/reads'
import { isSubject } from '@/lib/state/stateNames'
import type { StateLease } from '@/lib/state/stateRuntime'
import { invalidCommandReceipt } from '@/lib/sync/commandReceipts'
import { IS_NOT_REPLACED } from '@/lib/sync/replacedRefusals'
import { commandMutations } from '@/lib/sync/sessionCommands'
import { isRecord } from '@/lib/valueChecks'
import { accountOwner, accountStore, captureAccountLease } from './accountStore'
import { type AccountCommandDefinition, decodePayload } from './commandDefinition'
import {
  type CommandOperation,
  commandSessionGuard,
  constructOperation,
  operationOf,
} from './commandOperation'
import { immutableCommandInput } from './immutableCommandInput'
import { commandPendingRead, type ReceiptQuery } from './pendingReads'
import type { StateCommand } from './stateCommand'
import {
  decodeReceipt,
  RECEIPT_COLUMNS,
  receiptOptions,
  type ReceiptRow,
  versionUnavailable,
} from './storedCommands'

/** A command that the server has not confirmed yet. */
export type PendingCommand<Input, Result = unknown> = {
  readonly input: Input
  readonly operation: CommandOperation<Result>
}

/**
 * Leaving out the subject, or passing undefined for it, lists the commands of any subject.
 */
export type PendingFilter = { subject?: string }

/** The commands of one kind that the server has not confirmed, kept current. */
export function pendingCommands<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  filter: PendingFilter | undefined,
  { keepRejected }: { keepRejected: boolean },
): ReadContract<readonly PendingCommand<Input, Result>[]> {
  // Comes first, so that an invalid filter throws before a lease is captured or a query is
  // created.
  const subject = validateFilter(definition, filter)
  const lease = captureAccountLease()
  const client = getSessionQueryClient()
  const check = commandSessionGuard(client)
  const owner = queryOwner()
  const { key, version } = definition
  const guard = () => {
    check()
    lease.assertCurrent()
  }
  const list = { definition, client, lease, guard, subject, keepRejected }
  // The key holds owner, command type, version and subject, and its first part tells the two
  // `keepRejected` modes apart. Lists with different contents therefore don't share a cache entry.
  return commandPendingRead<PendingCommand<Input, Result>>({
    client,
    key: [
      keepRejected ? 'state-command-unconfirmed' : 'state-command-pending',
      ...owner,
      key,
      version,
      subject ?? null,
    ],
    receiptPrefix: ['state-command-receipt', ...owner, key, version],
    replicationPrefix: ['state-command-replication', ...owner],
    guard,
    project: (records, receipts) => project(list, records, receipts),
    load: async (receipts) => project(list, await load(list, receipts), receipts),
  })
}

type PendingList<Input, Result> = {
  definition: AccountCommandDefinition<Input, Result>
  client: QueryClient
  lease: StateLease
  guard: () => void
  subject: string | undefined
  keepRejected: boolean
}

/**
 * Works from the three sources in turn: records, receipts, mutations. The same command may turn up
 * in more than one of them, and is listed once, under its id.
 */
function project<Input, Result>(
  list: PendingList<Input, Result>,
  records: readonly PendingCommand<Input, Result>[],
  receipts: ReadonlySet<ReceiptQuery>,
): readonly PendingCommand<Input, Result>[] {
  const { definition, client, lease, guard, keepRejected } = list
  guard()
  // A map keeps the place of an id when its entry is replaced, so loaded commands stay in journal
  // order and newly found ones follow.
  const entries = new Map<string, PendingCommand<Input, Result>>()
  // Once one source shows that a command is over, a later source can't bring it back. If a
  // receipt's operation is rejected and rejected ones aren't kept, another operation with that id
  // in the mutations is ignored.
  const excluded = new Set<string>()

  const offer = (
    operation: CommandOperation<Result>,
    command?: StateCommand,
    record?: PendingCommand<Input, Result>,
  ) => {
    // Mutations of other command types come through here as well. Records carry no command, since
    // they were checked when they were first listed.
    if (command && command.key !== definition.key) return
    const { id } = operation
    const { availability, execution, replication, localAcceptance } = operation.snapshot()
    const isOver =
      availability === 'closed' ||
      replication.status === 'confirmed' ||
      (replication.status === 'blocked' && replication.replaced) ||
      (execution.phase === 'rejected' && !keepRejected)
    if (isOver) {
      entries.delete(id)
      excluded.add(id)
      return
    }
    // Stands after the check for finished commands, so an old version fails the list only while
    // such a command is still open.
    if (command && command.version !== definition.version) {
      throw versionUnavailable('Pending operations require their original decoder version.')
    }
    // A command that was only prepared, and never accepted locally, isn't pending yet.
    const wasNeverAccepted = execution.phase === 'prepared' && localAcceptance === 'none'
    const known = entries.get(id)
    if (excluded.has(id) || wasNeverAccepted || known?.operation === operation) return
    // A completed operation gives way only to another completed one. Otherwise a command could
    // seem to fall back to an earlier phase.
    if (known?.operation.snapshot().execution.phase === 'completed') {
      if (execution.phase !== 'completed') return
    }
    // Reusing the record keeps the decoded input the same object from one projection to the next,
    // and saves decoding it again.
    const entry = record ?? pendingCommand(definition, operation, command?.payload ?? '')
    if (isListed(list, entry.input)) entries.set(id, entry)
  }

  for (const record of records) offer(record.operation, undefined, record)
  for (const receipt of receipts) {
    const operation = operationOf(receipt) as CommandOperation<Result> | undefined
    if (operation && receipt.state.data) offer(operation, receipt.state.data.command)
  }
  for (const mutation of commandMutations(client)) {
    const operation = operationOf(mutation) as CommandOperation<Result> | undefined
    const { variables } = mutation.state
    // Mutations of another owner, or of an earlier epoch of the same owner, may still be in the
    // cache and must not show up here.
    const isOwn =
      variables?.context.owner === lease.owner && variables.context.epoch === lease.epoch
    if (operation && isOwn) offer(operation, variables.command)
  }
  return Object.freeze([...entries.values()])
}

/**
 * Reads the journal twice: first the ids, then the full rows once their receipts are bound. The
 * receipts go into the caller's set, which the projection reads afterwards.
 */
async function load<Input, Result>(
  { definition, client, lease, guard, keepRejected }: PendingList<Input, Result>,
  receipts: Set<ReceiptQuery>,
): Promise<PendingCommand<Input, Result>[]> {
  const store = await accountStore(lease)
  const owner = accountOwner(lease)
  const rows = await store.getAll<{ id: string }>(
    `SELECT id FROM local_state_commands
     WHERE owner = ? AND operation = ? AND confirmed_at IS NULL AND ${IS_NOT_REPLACED}
       ${keepRejected ? '' : 'AND rejected_at IS NULL'}
     ORDER BY position, id`,
    [owner, definition.key],
  )
  if (rows.length === 0) return []
  const known = new Map<string, ReceiptQuery>()
  // The set can hold two receipts with the same hash, when one left the cache and another took its
  // place. A settled one wins over an open one, whichever comes first.
  for (const receipt of receipts) {
    if (isSettled(receipt) || !known.has(receipt.queryHash)) known.set(receipt.queryHash, receipt)
  }
  /** The one receipt through which a command is watched, however often it is listed. */
  const receiptOf = (id: string): ReceiptQuery => {
    // Replaces the unlimited cache time of `receiptOptions`, so that merely listing a command
    // doesn't hold its receipt for ever.
    const options = { ...receiptOptions(definition, id, lease), gcTime: cachePolicy.query.unusedMs }
    const cache = client.getQueryCache()
    const hash = hashKey(options.queryKey)
    const collected = known.get(hash)
    // The order of choice is a settled receipt from the set, the one now in the cache, an open one
    // from the set, and last a new one. A settled receipt is final, so it beats a newer query that
    // knows less.
    if (collected && isSettled(collected)) return collected
    const held = cache.get(hash) as ReceiptQuery | undefined
    return held ?? collected ?? (cache.build(client, options) as ReceiptQuery)
  }
  // Bound before the rows are read, so that what happens to a command meanwhile isn't missed.
  const queries = new Map(rows.map(({ id }) => [id, receiptOf(id)] as const))
  for (const query of queries.values()) receipts.add(query)

  const details = await store.getAll<ReceiptRow>(
    `SELECT ${RECEIPT_COLUMNS} FROM local_state_commands
     WHERE owner = ? AND id IN (SELECT value FROM json_each(?)) ORDER BY position, id`,
    [owner, JSON.stringify([...queries.keys()])],
  )
  const records: PendingCommand<Input, Result>[] = []
  for (const row of details) {
    const receipt = await decodeReceipt(definition, lease, row.id, row, store)
    // Decoding can wait for the database, so the session is checked again before the cache is
    // written.
    guard()
    const query = queries.get(row.id)
    if (!receipt || !query) continue
    query.setData(receipt) // not `setQueryData`: the list being loaded would react to that
    const { command } = receipt
    // An operation already tied to the receipt is reused, because the projection tells operations
    // apart by identity.
    const operation =
      operationOf(query) ?? constructOperation(definition, command, client, lease, query)
    records.push(pendingCommand(definition, operation as CommandOperation<Result>, command.payload))
  }
  return records
}

const isSettled = ({ state }: ReceiptQuery): boolean =>
  Boolean(state.data?.committed || state.data?.rejected)

/**
 * The input is frozen in depth, as the same object goes to each reader of the list. A payload that
 * can't be decoded throws, and so fails the load or projection at hand.
 */
function pendingCommand<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  operation: CommandOperation<Result>,
  payload: string,
): PendingCommand<Input, Result> {
  const input = immutableCommandInput(decodePayload(definition, payload))
  return Object.freeze({ input, operation })
}

function isListed<Input, Result>(
  { definition, subject }: PendingList<Input, Result>,
  input: Input,
): boolean {
  // Without a declared subject there is nothing to filter by. `validateFilter` has already refused
  // a subject for such a definition.
  if (!definition.subject) return true
  const own = definition.subject(input)
  // Checked even when no filter is set, so a subject that isn't valid fails the list instead of
  // being listed.
  if (!isSubject(own)) throw invalidCommandReceipt()
  return subject === undefined || subject === own
}

/**
 * An empty object passes and means no filter. A name other than `subject` is refused, so a
 * misspelt filter can't quietly list too much.
 */
function validateFilter<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  filter: PendingFilter | undefined,
): string | undefined {
  if (filter === undefined) return undefined
  const subject = isRecord(filter) ? filter.subject : undefined
  const isValid =
    isRecord(filter) &&
    Object.keys(filter).every((name) => name === 'subject') &&
    (subject === undefined || (isSubject(subject) && definition.subject))
  if (isValid) return subject
  throw new ContractError({
    code: 'invalid-pending-filter',
    category: 'validation',
    recovery: 'change-input',
    message: 'A pending filter requires a declared domain subject.',
  })
}
