/*
 * Derives a frozen picture of one operation from its mutation, its receipt and the records cached
 * for it, without running or retrying anything. A snapshot collects these inputs, reduces mutation
 * and receipt to one outcome, and works out acceptance, execution and replication from that.
 * Subscribers get no value, only a signal to call `snapshot` again, which returns the previous
 * object when no input has changed.
 */
import { hashKey, QueryObserver, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { stateFault, type ContractFault, type FaultRecovery } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { passes, type Stop } from './stateScope'

/** Whose data an operation changes. */
export type StateOwner = Readonly<{
  kind: 'device' | 'account' | 'account-device'
  /** For an account's data, the account id. */
  identity?: string
  device?: 'installation'
}>

export type OperationExecution<Result = unknown> = Readonly<
  | { phase: 'prepared' | 'running' }
  | { phase: 'completed'; result: Result; completedAt: string; resultExpiresAt: string | null }
  | { phase: 'rejected' | 'waiting' | 'retryable' | 'uncertain'; error: ContractFault }
>

export type OperationReplication = Readonly<
  | { status: 'not-applicable' | 'pending' | 'not-committed' }
  | { status: 'confirmed'; confirmedAt: string }
  | { status: 'blocked'; error: ContractFault; replaced?: true }
>

export type OperationSnapshot<Result = unknown> = Readonly<{
  id: string
  owner: StateOwner
  availability: 'active' | 'closed'
  completionBoundary: 'local' | 'cloud'
  localAcceptance: 'durable' | 'uncertain' | 'none'
  execution: OperationExecution<Result>
  replication: OperationReplication
}>

/**
 * Both parts may be missing. Such a receipt still counts as durable acceptance, and without a
 * fault or a pending mutation the operation reads as waiting.
 */
export type OperationReceipt<Result = unknown> = Readonly<{
  committed?: Readonly<{ result: Result; committedAt: string }>
  rejected?: Readonly<{ fault: ContractFault }>
}>

/** What is read of the query cache's mutation, or of a record in its place. */
export type OperationMutation = {
  readonly state: Readonly<{
    status: 'idle' | 'pending' | 'success' | 'error'
    data: unknown
    error: unknown
  }>
}

export type ObservedOperation<Result = unknown> = {
  id: string
  owner: StateOwner
  client: QueryClient
  /** Throws once the operation's lease or session is over. */
  guard: () => void
  /**
   * Looked up again for each snapshot and each mutation event, so it may return undefined at first
   * and a mutation later.
   */
  mutation: () => OperationMutation | undefined
  receipt?: () => OperationReceipt<Result> | undefined
  /** Data under it means that the operation was durably accepted. */
  acceptanceKey?: QueryKey
  replicationKey?: QueryKey
  receiptKey?: QueryKey
  /** Whether a failure is a refusal for good. */
  rejected?: (error: unknown) => boolean
  /** Whether the operation is uploaded at all. */
  replicated: boolean
}

export type OperationObservation<Result = unknown> = {
  snapshot(): OperationSnapshot<Result>
  subscribe(listener: () => void): Stop
}

const endedOperationFault: ContractFault = Object.freeze({
  code: 'session-ended',
  category: 'session-ended',
  recovery: 'none',
  message: 'Operation belongs to an ended session.',
})

const acceptedPendingFault: ContractFault = Object.freeze({
  code: 'accepted-operation-pending',
  category: 'dependency',
  recovery: 'wait',
  message: 'The original accepted operation is awaiting local application.',
})

/** What can be said of an operation now, drawn from its mutation and its stored records. */
export function localOperationObservation<Result = unknown>(
  operation: ObservedOperation<Result>,
): OperationObservation<Result> {
  const { id, client } = operation
  const owner = Object.freeze({ ...operation.owner })
  // The inputs behind `last`, compared by identity. A `receipt` function that built a new object
  // on each call would therefore produce a new snapshot every time.
  let seen: readonly unknown[] = []
  let last: OperationSnapshot<Result> | undefined

  const snapshot = (): OperationSnapshot<Result> => {
    const now = {
      active: passes(operation.guard),
      mutation: operation.mutation()?.state,
      receipt: operation.receipt?.(),
      accepted: operation.acceptanceKey && client.getQueryData(operation.acceptanceKey),
      replication:
        operation.replicationKey &&
        client.getQueryData<OperationReplication>(operation.replicationKey),
    }
    // The literal above always has the same keys in the same order, so an index stands for the
    // same input in both arrays.
    const inputs = Object.values(now)
    if (last && inputs.every((input, index) => input === seen[index])) return last
    seen = inputs
    const outcome = outcomeOf(operation, now)
    // While the new object is being built, `last` is still the previous snapshot. That is how an
    // earlier confirmation reaches `replicationOf`.
    last = Object.freeze({
      id,
      owner,
      availability: now.active ? 'active' : 'closed',
      completionBoundary: 'local',
      localAcceptance: acceptanceOf(now, outcome),
      execution: Object.freeze(executionOf(now, outcome)),
      replication: operation.replicated
        ? Object.freeze(replicationOf(now, outcome, last?.replication))
        : notReplicated,
    })
    return last
  }

  return { snapshot, subscribe: (listener) => watch(operation, listener) }
}

type Inputs<Result> = {
  active: boolean
  mutation: OperationMutation['state'] | undefined
  receipt: OperationReceipt<Result> | undefined
  accepted: unknown
  replication: OperationReplication | undefined
}

type Outcome<Result> = {
  committed: OperationReceipt<Result>['committed']
  rejected: boolean
  fault: ContractFault | undefined
}

const notReplicated: OperationReplication = Object.freeze({ status: 'not-applicable' })

/**
 * The receipt goes before the mutation, for the result as well as for the fault. Both `committed`
 * and `fault` can be set, for instance when a receipt holds a result but the mutation ended in an
 * error; the functions below decide which of them counts.
 */
function outcomeOf<Result>(
  { rejected }: ObservedOperation<Result>,
  { mutation, receipt }: Inputs<Result>,
): Outcome<Result> {
  const failed = mutation?.status === 'error'
  const done = mutation?.status === 'success'
  return {
    committed:
      receipt?.committed ??
      (done ? (mutation.data as OperationReceipt<Result>['committed']) : undefined),
    rejected: Boolean(receipt?.rejected || (failed && rejected?.(mutation.error))),
    fault:
      receipt?.rejected?.fault ??
      (failed
        ? stateFault(mutation.error, {
            code: 'local-operation-failed',
            category: 'unknown',
            recovery: 'retry',
          })
        : undefined),
  }
}

/**
 * A refusal is durable too, as it is a final answer. A mutation that has started but left no such
 * evidence is uncertain: it may or may not have been stored.
 */
function acceptanceOf<Result>(
  { receipt, accepted, mutation }: Inputs<Result>,
  { committed, rejected }: Outcome<Result>,
): OperationSnapshot['localAcceptance'] {
  if (receipt || accepted || committed || rejected) return 'durable'
  return mutation && mutation.status !== 'idle' ? 'uncertain' : 'none'
}

/**
 * The order of the checks is the rule: an ended session hides even a result, and a result
 * outweighs a fault. For example, a failed mutation with recovery 'wait' and no refusal gives
 * 'waiting' here and 'blocked' in `replicationOf`; with a receipt that holds a result it gives
 * 'completed' instead.
 */
function executionOf<Result>(
  { active, receipt, mutation }: Inputs<Result>,
  { committed, rejected, fault }: Outcome<Result>,
): OperationExecution<Result> {
  if (!active) return { phase: 'uncertain', error: endedOperationFault }
  if (committed) {
    const { result, committedAt } = committed
    return { phase: 'completed', result, completedAt: committedAt, resultExpiresAt: null }
  }
  if (fault) return { phase: rejected ? 'rejected' : phaseAfter(fault.recovery), error: fault }
  const running = mutation?.status === 'pending'
  if (receipt && !running) return { phase: 'waiting', error: acceptedPendingFault }
  return { phase: running ? 'running' : 'prepared' }
}

function phaseAfter(recovery: FaultRecovery): 'waiting' | 'retryable' | 'uncertain' {
  if (recovery === 'wait') return 'waiting'
  return recovery === 'retry' || recovery === 'reauthenticate' ? 'retryable' : 'uncertain'
}

/**
 * What the replication record says goes before what is known locally. Without a record, a
 * committed operation is pending, and a fault blocks it unless it was a refusal, after which there
 * is nothing to upload.
 */
function replicationOf<Result>(
  { active, replication }: Inputs<Result>,
  { committed, rejected, fault }: Outcome<Result>,
  last: OperationReplication | undefined,
): OperationReplication {
  if (!active) return { status: 'blocked', error: endedOperationFault }
  if (replication?.status === 'confirmed') {
    return { status: 'confirmed', confirmedAt: replication.confirmedAt }
  }
  // Copied because the caller freezes what it gets, and the object in the query cache must not be
  // frozen.
  if (replication?.status === 'blocked') return { ...replication }
  // A confirmation holds, also when its record has left the cache.
  if (!replication && last?.status === 'confirmed') return last
  if (committed) return { status: 'pending' }
  return fault && !rejected ? { status: 'blocked', error: fault } : { status: 'not-committed' }
}

/**
 * Listens to each source that a snapshot draws on through the client. A failing listener is logged
 * here, so it can't disturb the cache that is notifying it.
 */
function watch<Result>(operation: ObservedOperation<Result>, listener: () => void): Stop {
  const { client, acceptanceKey, receiptKey, replicationKey } = operation
  const notify = () => {
    try {
      listener()
    } catch (error) {
      debugFail('state', 'operation observer failed', { reason: errorText(error) })
    }
  }
  const stops = [
    client.getMutationCache().subscribe(({ mutation }) => {
      // Without the first check, an event that carries no mutation would match an operation that
      // has none yet.
      if (mutation && mutation === operation.mutation()) notify()
    }),
  ]
  // Query events carry the hash of a key, so the keys are hashed once here. Events that concern
  // only a query's observers are passed over below.
  const hashes = [acceptanceKey, receiptKey].filter((key) => key != null).map(hashKey)
  if (hashes.length > 0) {
    const stop = client.getQueryCache().subscribe(({ type, query }) => {
      const changed = type === 'added' || type === 'updated' || type === 'removed'
      if (changed && hashes.includes(query.queryHash)) notify()
    })
    stops.push(stop)
  }
  if (replicationKey) {
    // Being disabled, the observer fetches nothing by itself. While it is subscribed, it also
    // keeps the replication record from being collected as unused.
    const observer = new QueryObserver(client, {
      queryKey: replicationKey,
      enabled: false,
      // A change of interface language must not drop the record.
      meta: { languageIndependent: true },
    })
    stops.push(observer.subscribe(notify), () => observer.destroy())
  }
  // Emptying the array makes a second call do nothing.
  return () => stops.splice(0).forEach((stop) => stop())
}
