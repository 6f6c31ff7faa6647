import { ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { contextScope } from './stateScope'

/** What a piece of work holds on its owner. A plain record: copies may replace signal and check. */
export type StateLease = Readonly<{
  owner: string
  epoch: number
  signal: AbortSignal
  /** Returns while the lease is current, and throws afterwards. */
  assertCurrent: () => void
}>

/** Something that lives exactly as long as its owner: another token means another lifetime. */
export type StateLifetime = {
  current(): object
  subscribe(listener: () => void): () => void
}

export type TransactionSource<Transaction> = {
  transaction<T>(body: (transaction: Transaction) => Promise<T>): Promise<T>
}

export class StateOperationEndedError extends ContractError {
  constructor() {
    super({
      code: 'session-ended',
      category: 'session-ended',
      recovery: 'none',
      message: 'State operation belongs to an ended session.',
    })
    this.name = 'StateOperationEndedError'
  }
}

export const endedScopeFault: ContractFault = Object.freeze({
  code: 'session-ended',
  category: 'session-ended',
  recovery: 'none',
  message: 'State handle belongs to an ended session.',
})

/** Hands out leases on the current owner, checks them at every step, and can end them all at once. */
export class StateRuntime {
  readonly #currentOwner: () => string | null | undefined
  readonly #lifetime: StateLifetime | undefined
  readonly #transactions = new Set<Promise<unknown>>()
  #generation = 0
  #cancellation = new AbortController()

  constructor(currentOwner: () => string | null | undefined, lifetime?: StateLifetime) {
    this.#currentOwner = currentOwner
    this.#lifetime = lifetime
  }

  get epoch(): number {
    return this.#generation
  }

  capture(): StateLease {
    const owner = this.#currentOwner()
    if (!owner) throw new Error('State operation requires an active owner.')
    const epoch = this.#generation
    const { signal } = this.#cancellation
    const lifetime = this.#lifetime?.current()
    const isCurrent = (): boolean =>
      !signal.aborted &&
      this.#generation === epoch &&
      this.#currentOwner() === owner &&
      // Last, for asking may already make the next owner's lifetime.
      this.#lifetime?.current() === lifetime
    const assertCurrent = (): void => {
      if (!isCurrent()) throw new StateOperationEndedError()
    }
    return { owner, epoch, signal, assertCurrent }
  }

  /** Ends every lease captured until now, whatever its owner. */
  invalidate(): void {
    this.#generation += 1
    const ended = this.#cancellation
    this.#cancellation = new AbortController()
    ended.abort()
  }

  run<T>(lease: StateLease, work: () => T): T {
    lease.assertCurrent()
    const value = work()
    if (isPromiseLike(value)) return this.wait(lease, value) as T
    lease.assertCurrent()
    return value
  }

  /** Waits under a lease. When it ends the wait fails at once, while the pending work goes on. */
  wait<T>(lease: StateLease, pending: PromiseLike<T>): Promise<T> {
    pending.then(undefined, () => {}) // perhaps nobody is left to hear of its failure
    return contextScope(lease, this.#lifetime?.subscribe).run(() => pending)
  }

  /** The same operations on the same object, each under the lease. */
  guard<Target extends object>(lease: StateLease, target: Target): Target {
    // The stand-in inherits from the target instead of being it: a proxy of a frozen object may
    // hand out nothing but the object's own members.
    return new Proxy(Object.create(target) as Target, {
      get: (_, name) => {
        lease.assertCurrent()
        const member: unknown = Reflect.get(target, name, target)
        if (typeof member !== 'function') return member
        return (...args: unknown[]) =>
          this.run(lease, () => Reflect.apply(member, target, args) as unknown)
      },
    })
  }

  /**
   * Runs a database transaction under a lease. The caller's result fails as soon as the lease ends;
   * the transaction itself fails, and rolls back, at its next step.
   */
  transaction<Transaction extends object, T>(
    lease: StateLease,
    database: TransactionSource<Transaction>,
    body: (transaction: Transaction, lease: StateLease) => T | Promise<T>,
  ): Promise<T> {
    return this.run(lease, () => {
      const pending = database.transaction(async (transaction) => {
        const value = await this.run(lease, () => body(this.guard(lease, transaction), lease))
        lease.assertCurrent()
        return value
      })
      this.#transactions.add(pending)
      const forget = (): void => void this.#transactions.delete(pending)
      pending.then(forget, forget)
      return pending
    })
  }

  /** Completes when no transaction is under way, those that start meanwhile included. */
  async settleTransactions(): Promise<void> {
    while (this.#transactions.size > 0) await Promise.allSettled([...this.#transactions])
  }
}

function isPromiseLike(value: unknown): value is PromiseLike<unknown> {
  return value != null && typeof (value as { then?: unknown }).then === 'function'
}
