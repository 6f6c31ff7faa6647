/*
 * Tests how `StateRuntime` ties work to a lease: when a lease ends, and what `run`, `guard` and
 * `transaction` do then. `setUp` keeps the owner and the lifetime token in variables that a test
 * can swap, and calls the lifetime's listeners by hand. Promises resolved from outside fix the
 * order of events where work is still pending.
 */
import { describe, expect, it } from 'vitest'
import { StateOperationEndedError, StateRuntime } from './stateRuntime'

function setUp() {
  let owner: string | null = 'anna'
  let token = {}
  const listeners = new Set<() => void>()
  const runtime = new StateRuntime(() => owner, {
    current: () => token,
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  })
  return {
    runtime,
    listeners,
    setOwner: (next: string | null) => (owner = next),
    replaceLifetime() {
      // The token changes before the listeners are told, so one that asks for `current()` gets the
      // new token. They are called from a copy, since a listener may unsubscribe during the loop.
      token = {}
      for (const listener of [...listeners]) listener()
    },
  }
}

describe('a lease', () => {
  // A change of owner calls no listener, so in those two cases the lease has to find out when it
  // is asked.
  it.each([
    { why: 'the runtime was invalidated', end: (s: Setup) => s.runtime.invalidate() },
    { why: 'the owner changed', end: (s: Setup) => s.setOwner('ben') },
    { why: 'nobody is signed in', end: (s: Setup) => s.setOwner(null) },
    { why: 'the lifetime was replaced', end: (s: Setup) => s.replaceLifetime() },
  ])('ends when $why', ({ end }) => {
    const setup = setUp()
    const lease = setup.runtime.capture()
    lease.assertCurrent()
    end(setup)
    // Passed without its lease, so `assertCurrent` must work detached.
    expect(lease.assertCurrent).toThrow(StateOperationEndedError)
  })

  it('of the next epoch is current, for the same owner', () => {
    const { runtime } = setUp()
    const before = runtime.capture()
    runtime.invalidate()
    const after = runtime.capture()
    after.assertCurrent()
    // The epoch counts from 0, and invalidating aborts the old signal while the new lease gets a
    // fresh one.
    expect([before.epoch, before.signal.aborted]).toEqual([0, true])
    expect([after.epoch, after.signal.aborted]).toEqual([1, false])
  })

  it("can't be had without an owner", () => {
    const { runtime, setOwner } = setUp()
    setOwner(null)
    expect(() => runtime.capture()).toThrow('State operation requires an active owner.')
  })
})
type Setup = ReturnType<typeof setUp>

describe('run', () => {
  it('fails when the work itself ended the lease', () => {
    const { runtime } = setUp()
    // The work succeeds and is synchronous, so the error can come only from a check made after it.
    expect(() => runtime.run(runtime.capture(), () => runtime.invalidate())).toThrow(
      StateOperationEndedError,
    )
  })

  it.each(['invalidate', 'replaceLifetime'] as const)(
    'fails a pending result at once on %s, and silences what comes later',
    async (end) => {
      const setup = setUp()
      const work = Promise.withResolvers<string>()
      const result = setup.runtime.run(setup.runtime.capture(), () => work.promise)
      if (end === 'invalidate') setup.runtime.invalidate()
      else setup.replaceLifetime()
      // `work` is still pending here: the result must fail because the lease ended, not because
      // the work did.
      await expect(result).rejects.toThrow(StateOperationEndedError)
      // The run has to give up its lifetime subscription as well, or listeners would pile up.
      expect(setup.listeners.size).toBe(0)
      work.reject(new Error('nobody may hear of this'))
      await new Promise((resolve) => setTimeout(resolve)) // an unhandled failure would end the test
    },
  )
})

describe('guard', () => {
  it('runs each operation on the object itself, and none once the lease has ended', async () => {
    // The private field can be reached only through the real instance; a method called with a
    // proxy as `this` would throw. Freezing adds a second trap: `count` becomes a fixed own
    // property, and a proxy directly over the object would have to return that very function, not
    // a wrapped one. Private fields aren't frozen, so `add` still goes from 2 to 3.
    class Database {
      #rows = 2
      count = async () => this.#rows
      add() {
        return ++this.#rows
      }
    }
    const { runtime } = setUp()
    const guarded = runtime.guard(runtime.capture(), Object.freeze(new Database()))
    expect(guarded.add()).toBe(3)
    await expect(guarded.count()).resolves.toBe(3)
    runtime.invalidate()
    // Looking up the member is enough to throw, without calling it.
    expect(() => guarded.add).toThrow(StateOperationEndedError)
  })
})

describe('transactions', () => {
  it('stay known until they settle, and fail at their next step once the lease has ended', async () => {
    const { runtime } = setUp()
    // `goOn` holds back the first body and `rollBack` the database's clean-up, so the test decides
    // when each proceeds.
    const [goOn, rollBack] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
    const outcomes: string[] = []
    const write = () => void outcomes.push('written')
    const database = {
      async transaction<T>(body: (handle: { write: () => void }) => Promise<T>): Promise<T> {
        try {
          return await body({ write })
        } catch (error) {
          await rollBack.promise
          outcomes.push('rolled back')
          throw error
        }
      },
    }
    const result = runtime.transaction(runtime.capture(), database, async (handle) => {
      await goOn.promise
      handle.write()
    })
    runtime.invalidate()
    // The caller hears of the end while the database still has the transaction open, as `goOn`
    // isn't resolved yet.
    await expect(result).rejects.toThrow(StateOperationEndedError)

    const settled = runtime.settleTransactions().then(() => outcomes.push('settled'))
    goOn.resolve()
    await Promise.resolve()
    // One that starts while the first is being waited for is waited for too.
    await runtime.transaction(runtime.capture(), database, async (handle) => {
      // Lets the first transaction finish while this one is still open. If settling waited for the
      // first alone, `settled` would come before `written`.
      rollBack.resolve()
      await new Promise((resolve) => setTimeout(resolve))
      handle.write()
    })
    await settled
    // `written` appears once, from the second transaction: the first tried to write after its
    // lease had ended.
    expect(outcomes).toEqual(['rolled back', 'written', 'settled'])
  })
})
