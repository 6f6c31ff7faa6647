/*
 * Exercises the three layers that tie work to its owner: account operations, query scopes and
 * scoped contracts. The first two run against the real session module, so the tests end them by
 * binding another account, signing out, replacing the client or invalidating the state. The
 * contracts need no account, because they get a scope whose check the test itself can make fail.
 * `signOut` is shared: a test that signs somebody in must store the new function there, or the
 * hook after it would call an outdated one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import {
  createSessionQueryClient,
  getSessionQueryClient,
  accountState,
} from '@/lib/query/accountSession'
import { setDebugLogWriter } from '@/lib/telemetry/debugLog'
import { AccountStateUnavailableError, queryScope, runAccountOperation } from './accountState'
import {
  durableOperationPolicy,
  pullPolicy,
  readPolicy,
  scopedContract,
  scopeOf,
  type ContractPolicy,
  windowPolicy,
} from '@/lib/state/scopedContract'
import { endedScopeFault, StateOperationEndedError } from '@/lib/state/stateRuntime'
import { StateScope } from '@/lib/state/stateScope'

/**
 * The session id is the same for everybody, so two sign-ins differ by account alone, and signing
 * in 'anna' twice gives the same owner.
 */
const signIn = (account: string) => bindAccessTokenProvider(() => 'token', account, 'session', null)
/**
 * A timer runs after the microtasks that are already queued, among them the second look at the
 * owner that follows a sign-out.
 */
const later = () => new Promise((resolve) => setTimeout(resolve))

let signOut: () => void
// `void` matters: Vitest runs a function returned from beforeEach as clean-up, and would call this
// first sign-out in addition to the one in afterEach.
beforeEach(() => void (signOut = signIn('anna')))
afterEach(() => signOut())

describe('an account operation', () => {
  const start = (signal?: AbortSignal) => {
    const work = Promise.withResolvers<string>()
    // Starts out aborted, so that work which was never called can't pass for a live lease. The
    // signal is read as soon as runAccountOperation returns its promise, so the work has to be
    // called synchronously.
    let leaseSignal = AbortSignal.abort()
    const result = runAccountOperation((lease) => {
      leaseSignal = lease.signal
      return work.promise
    }, signal)
    // Some tests let the operation fail before they look at the result. This keeps the rejection
    // from being reported as unhandled, and `result` still rejects for whoever awaits it.
    result.catch(() => {})
    return { work, result, signal: leaseSignal }
  }

  it('needs an account', async () => {
    signOut()
    const work = vi.fn()
    await expect(runAccountOperation(work)).rejects.toThrow(AccountStateUnavailableError)
    expect(work).not.toHaveBeenCalled()
  })

  it('ends at once when somebody else signs in', async () => {
    const { result, signal } = start()
    // Ben is the owner by the time the token listener runs, so it compares owners at once and
    // aborts within this call. Nothing is awaited before the check.
    signOut = signIn('ben')
    expect(signal.aborted).toBe(true)
    await expect(result).rejects.toThrow(StateOperationEndedError)
  })

  it('ends a moment after signing out', async () => {
    const { result, signal } = start()
    signOut()
    // With nobody signed in, the comparison is left to a microtask, which gives a new sign-in the
    // chance to come first.
    expect(signal.aborted).toBe(false)
    await later()
    expect(signal.aborted).toBe(true)
    await expect(result).rejects.toThrow(StateOperationEndedError)
  })

  it('survives signing out and in again within one turn', async () => {
    const { work, result } = start()
    signOut()
    // The queued comparisons now find the owner that the operation started with, and abort
    // nothing.
    signOut = signIn('anna')
    await later()
    work.resolve('done')
    await expect(result).resolves.toBe('done')
  })

  it("fails with the caller's reason, and leaves an aborted signal behind", async () => {
    const caller = new AbortController()
    const cancelled = start(caller.signal)
    caller.abort(new Error('left the screen'))
    // AbortSignal.any hands on the reason of the signal that fired, which is how the caller's own
    // error comes out instead of a general one.
    await expect(cancelled.result).rejects.toThrow('left the screen')

    const finished = start()
    finished.work.resolve('done')
    await finished.result
    // The `finally` block aborts the lease after a success, too, so that anything still listening
    // to its signal stops.
    expect(finished.signal.aborted).toBe(true)
  })
})

it.each([
  { why: 'the session gets another client', end: () => void createSessionQueryClient() },
  { why: 'the account is released', end: () => accountState.invalidate() },
])('a query scope ends pending work when $why', async ({ end }) => {
  const scope = queryScope(getSessionQueryClient())
  // This promise never settles, so a rejection can come only from the scope.
  const result = scope.run(() => new Promise(() => {}))
  end()
  await expect(result).rejects.toMatchObject({ fault: { category: 'session-ended' } })
})

describe('a scoped contract', () => {
  // NoInfer lets the implementation alone determine T. A policy that leaves out a member is then a
  // type error.
  const setUp = <T extends object>(implementation: T, policy: ContractPolicy<keyof NoInfer<T>>) => {
    const ended = new Error('ended')
    let open = true
    // The scope gets a check but no observer. Ending it merely flips `open`, and the contract
    // finds out when it is next used.
    const scope = new StateScope(() => {
      if (!open) throw ended
    })
    const contract = scopedContract(scope, implementation, policy)
    return { contract, scope, end: () => (open = false) }
  }

  it('is harmless once its owner has gone', async () => {
    const { contract, end } = setUp(
      { pull: vi.fn(), reset: vi.fn(), cancelPending: vi.fn(), subscribe: vi.fn(() => () => {}) },
      pullPolicy,
    )
    end()
    // Each member fails in its own manner: the asynchronous one rejects and the synchronous one
    // throws. Cancelling and subscribing stay quiet, so that clean-up code can still run after the
    // end.
    await expect(contract.pull()).rejects.toThrow('ended')
    expect(() => contract.reset()).toThrow('ended')
    expect(contract.cancelPending()).toBeUndefined()
    expect(contract.subscribe()).toBeTypeOf('function')
  })

  // `last` is what the implementation shows while the scope is open, and `closed` is what replaces
  // it. Not everything is overwritten: the id stays, and a replication that is 'not-applicable'
  // remains so, while a 'pending' one becomes 'blocked'.
  it.each([
    {
      kind: 'a read',
      policy: readPolicy,
      last: { availability: 'active', data: { value: 1 }, activity: 'refreshing' },
      closed: {
        availability: 'closed',
        data: null,
        activity: 'idle',
        freshness: 'unknown',
        completeness: 'unknown',
        error: endedScopeFault,
      },
    },
    {
      kind: 'a window of pages',
      policy: windowPolicy,
      last: { next: 'available', previous: 'none', loadingNext: true },
      closed: expect.objectContaining({
        next: 'unknown',
        loadingNext: false,
        nextError: null,
        observedAt: null,
        previous: 'unknown',
        loadingPrevious: false,
        previousError: null,
      }),
    },
    {
      kind: 'an operation of the device',
      policy: durableOperationPolicy,
      last: { id: 'a', replication: { status: 'not-applicable' } },
      closed: {
        id: 'a',
        availability: 'closed',
        execution: { phase: 'uncertain', error: endedScopeFault },
        replication: { status: 'not-applicable' },
      },
    },
    {
      kind: 'a replicated operation',
      policy: durableOperationPolicy,
      last: { replication: { status: 'pending' } },
      closed: expect.objectContaining({
        replication: { status: 'blocked', error: endedScopeFault },
      }),
    },
  ])('shows one closed snapshot of $kind', ({ policy, last, closed }) => {
    const { contract, end } = setUp({ snapshot: () => ({ ...last }) }, policy)
    expect(contract.snapshot()).toEqual(last)
    end()
    expect(contract.snapshot()).toEqual(closed)
    // The implementation makes a new object on every call, but the closed snapshot must be one and
    // the same. A reader that compares by identity would otherwise see a change each time.
    expect(contract.snapshot()).toBe(contract.snapshot())
  })

  it('logs a listener that throws, and goes on', () => {
    const records: unknown[] = []
    setDebugLogWriter((record) => records.push(record))
    const listeners: (() => void)[] = []
    const subscribe = (listener: () => void) => {
      listeners.push(listener)
      return () => {}
    }
    const { contract } = setUp({ subscribe }, readPolicy)
    contract.subscribe(() => {
      throw new Error('of the listener')
    })
    // Calls what the contract really registered, which wraps the listener above. If the error got
    // through, the test would fail here.
    listeners[0]?.()
    expect(records).toMatchObject([
      { event: 'contract observer failed', fields: { member: 'subscribe' } },
    ])
    // The writer is set for the whole module, so it has to be taken out again.
    setDebugLogWriter(undefined)
  })

  it('names what its policy forgot, and knows its own scope', () => {
    const { contract, scope } = setUp({}, readPolicy)
    expect(scopeOf(contract)).toBe(scope)
    expect(() => scopeOf({})).toThrow('Public state contract has no ownership boundary.')
    // @ts-expect-error -- the compiler names it, too
    expect(() => setUp({ extra: 1 }, readPolicy)).toThrow('Missing state contract policy: extra')
  })
})
