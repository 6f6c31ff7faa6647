/*
 * Wraps the members of an implementation so that each behaves in a set way once the scope that
 * owns it has ended. A policy names the behaviour for each member; `scopedContract` looks it up,
 * routes the member through the scope and freezes the result. The scope is remembered beside the
 * contract, so that a contract built on top can share it. The closers make the final snapshots,
 * and the policies at the end combine them with the named behaviours, the larger ones by spreading
 * the smaller.
 */
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { endedScopeFault } from './stateRuntime'
import type { StateScope, Stop } from './stateScope'

/** Turns the last snapshot of a handle into the one it shows for good after its owner has gone. */
type Closer = (last: object) => object

/**
 * How each member of a handle behaves, also once its owner has gone:
 * `value` and `view` are handed out as they are, `async` fails its result, `call` throws, `cancel`
 * does nothing, `subscribe` ends with one last notice, and a snapshot is closed.
 */
type PolicyEntry = 'value' | 'view' | 'async' | 'call' | 'cancel' | 'subscribe' | Closer
/** One entry for each member of the contract. */
export type ContractPolicy<Member extends PropertyKey = string> = Readonly<
  Record<Member, PolicyEntry>
>

type Operation = (...args: unknown[]) => unknown
type Source = (listener: () => void) => Stop

/**
 * Keyed by the contract object itself: a spread copy of a contract has no scope here, and
 * `scopeOf` throws for it.
 */
const scopes = new WeakMap<object, StateScope>()

/** The implementation as others may hold it: safe to call after its owner has gone. */
export function scopedContract<Implementation extends object>(
  scope: StateScope,
  implementation: Implementation,
  policy: ContractPolicy<keyof NoInfer<Implementation>>,
): Readonly<Implementation> {
  const contract: Record<string, unknown> = {}
  // Sees own enumerable members only. Methods on a class prototype would be missing from the
  // contract without any error, so implementations have to carry theirs as own properties.
  for (const [name, member] of Object.entries(implementation)) {
    const entry = policy[name as keyof Implementation]
    // A member without an entry stops the construction instead of being handed out unguarded.
    if (!entry) throw new Error(`Missing state contract policy: ${name}`)
    // Binds the member to its implementation, so that callers may pass it around detached, as the
    // screen hooks do with `subscribe` and `snapshot`.
    const operate: Operation = (...args) =>
      Reflect.apply(member as Operation, implementation, args) as unknown
    contract[name] =
      entry === 'value' || entry === 'view' ? member : wrap(scope, name, operate, entry)
  }
  scopes.set(contract, scope)
  return Object.freeze(contract) as Readonly<Implementation>
}

/** The scope of a contract, for contracts that build on it. */
export function scopeOf(contract: object): StateScope {
  const scope = scopes.get(contract)
  if (!scope) throw new Error('Public state contract has no ownership boundary.')
  return scope
}

function wrap(
  scope: StateScope,
  name: string,
  operate: Operation,
  entry: Exclude<PolicyEntry, 'value' | 'view'>,
): Operation {
  switch (entry) {
    case 'async':
      return (...args) => scope.run(() => operate(...args))
    case 'call':
      return (...args) => scope.call(() => operate(...args))
    case 'cancel':
      return (...args) => {
        // Once the scope has ended this returns without a word, where `call` would throw. The
        // result is dropped in both cases.
        if (scope.active) scope.call(() => operate(...args))
      }
    case 'subscribe':
      return (listener) =>
        scope.subscribe(operate as Source, reporting(name, listener as () => void))
    default:
      return closing(scope, operate, entry)
  }
}

function reporting(member: string, listener: () => void): () => void {
  // An error from one observer is logged and goes no further, so it can't break the code that
  // sends the notice.
  return () => {
    try {
      listener()
    } catch (error) {
      debugFail('state', 'contract observer failed', { member, reason: errorText(error) })
    }
  }
}

function closing(scope: StateScope, snapshot: Operation, close: Closer): Operation {
  let closed: object | undefined
  // The first call after the end takes one more snapshot, closes and freezes it; later calls
  // return that same object. The stable identity matters to `useSyncExternalStore`, which takes a
  // new object for a change.
  return () => (scope.active ? snapshot() : (closed ??= Object.freeze(close(snapshot() as object))))
}

/**
 * The overrides come after `last` and win. The `in` checks add fields only where the snapshot
 * already has them, as spreading `false` adds nothing: a resource with `data: { value: 10 }` and
 * origin `stored` closes with null and `unknown`, while a plain read gets no `origin` at all.
 */
const closeRead: Closer = (last) => ({
  ...last,
  availability: 'closed',
  data: null,
  activity: 'idle',
  freshness: 'unknown',
  completeness: 'unknown',
  error: endedScopeFault,
  ...('origin' in last && { origin: 'unknown' }),
  ...('next' in last && { next: 'unknown', loadingNext: false, nextError: null, observedAt: null }),
  ...('previous' in last && { previous: 'unknown', loadingPrevious: false, previousError: null }),
})

const blocked = Object.freeze({ status: 'blocked', error: endedScopeFault })

/**
 * Needs a `replication` object in the snapshot. Where it is `not-applicable` it stays so, and with
 * any other status it becomes `blocked`.
 */
const closeOperation: Closer = (last) => {
  const { replication } = last as { replication: { status: string } }
  return {
    ...last,
    availability: 'closed',
    execution: Object.freeze({ phase: 'uncertain', error: endedScopeFault }),
    replication: replication.status === 'not-applicable' ? replication : blocked,
  }
}

/**
 * Takes nothing over from the last snapshot: a `pending` of 3 shows as 0, beside the error that
 * tells why.
 */
const closeSync: Closer = () => ({
  connected: false,
  pending: 0,
  blocked: 0,
  error: endedScopeFault,
})

/**
 * Keeps the exact member names in the type, which lets `scopedContract` have the compiler check
 * that an implementation's members all have an entry.
 */
function policy<const Entries extends ContractPolicy>(entries: Entries): Readonly<Entries> {
  return Object.freeze(entries)
}

export const readPolicy = policy({
  snapshot: closeRead,
  subscribe: 'subscribe',
  get: 'async',
  refresh: 'async',
})
export const resourcePolicy = policy({ ...readPolicy, set: 'call', reset: 'call' })

export const localOperationPolicy = policy({
  id: 'value',
  snapshot: closeOperation,
  subscribe: 'subscribe',
  commit: 'async',
})
export const cloudOperationPolicy = policy({
  id: 'value',
  snapshot: closeOperation,
  subscribe: 'subscribe',
  confirm: 'async',
})
/**
 * `cloud` is passed on unwrapped, so this contract's scope puts no guard on the members inside it.
 */
export const replicatedOperationPolicy = policy({ ...localOperationPolicy, cloud: 'view' })
export const durableOperationPolicy = policy({ ...replicatedOperationPolicy, accept: 'async' })

export const pagesPolicy = policy({
  snapshot: closeRead,
  subscribe: 'subscribe',
  next: 'async',
  reset: 'call',
})
export const refreshablePagesPolicy = policy({ ...pagesPolicy, refresh: 'async' })
export const windowPolicy = policy({ ...refreshablePagesPolicy, previous: 'async' })
export const pullPolicy = policy({
  snapshot: closeRead,
  subscribe: 'subscribe',
  pull: 'async',
  reset: 'call',
  cancelPending: 'cancel',
})

export const syncPolicy = policy({
  snapshot: closeSync,
  subscribe: 'subscribe',
  barrier: 'call',
  flush: 'async',
  refresh: 'async',
})
export const actionPolicy = policy({ prepare: 'call', recover: 'async' })
