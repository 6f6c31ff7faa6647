import { ContractError } from '@/lib/errors/contractFault'
import type { StateLease } from './stateRuntime'

export type LifecycleAdapter = {
  resume(lease: StateLease): Promise<void>
  suspend(): Promise<void>
  /** Breaks off what is under way, at once. */
  cancel(): void
}

const nothing = (): void => {}

/**
 * Starts and stops one owner's connection. Steps run one after the other, and of several requests
 * to run or to stop only the latest counts.
 */
export class StateLifecycle {
  readonly #adapter: LifecycleAdapter
  #desired: StateLease | undefined
  #applied: StateLease | undefined
  #revision = 0
  #flight: Promise<void> = Promise.resolve()

  constructor(adapter: LifecycleAdapter) {
    this.#adapter = adapter
  }

  retains(lease: StateLease): boolean {
    return same(this.#desired, lease)
  }

  /** Asks for the connection to run under a lease, or to stop. */
  request(lease?: StateLease): Promise<void> {
    lease?.assertCurrent()
    const revision = ++this.#revision
    this.#desired = lease
    if (!lease) this.#adapter.cancel()
    return this.#append(async () => {
      if (revision !== this.#revision) return
      if (!lease) return this.suspend()
      lease.assertCurrent()
      await this.resume(lease)
    })
  }

  /** Uses the connection for one piece of work, and stops it afterwards unless it is wanted anyway. */
  run<T>(lease: StateLease, work: () => T | PromiseLike<T>): Promise<T> {
    const revision = this.#revision
    return this.#append(async () => {
      lease.assertCurrent()
      try {
        await this.resume(lease)
        lease.assertCurrent()
        if (revision !== this.#revision && !this.retains(lease)) throw suspended()
        const value = await work()
        lease.assertCurrent()
        return value
      } finally {
        if (!this.retains(lease)) await this.suspend()
      }
    })
  }

  async resume(lease: StateLease): Promise<void> {
    if (same(this.#applied, lease)) return
    await this.#adapter.resume(lease)
    lease.assertCurrent()
    this.#applied = lease
  }

  async suspend(): Promise<void> {
    this.#applied = undefined
    await this.#adapter.suspend()
  }

  /** Completes, never failing, when the steps asked for until now are over. */
  settled(): Promise<void> {
    return this.#flight
  }

  /** Forgets the queued requests and aborts the running one. The connection itself is the caller's to close. */
  invalidate(): void {
    this.#desired = undefined
    this.#revision += 1
    this.#applied = undefined
    this.#adapter.cancel()
  }

  #append<T>(step: () => Promise<T>): Promise<T> {
    const result = this.#flight.then(step)
    this.#flight = result.then(nothing, nothing)
    return result
  }
}

function same(left: StateLease | undefined, right: StateLease | undefined): boolean {
  return left?.owner === right?.owner && left?.epoch === right?.epoch
}

function suspended(): ContractError {
  return new ContractError({
    code: 'lifecycle-suspended',
    category: 'cancelled',
    recovery: 'wait',
    message: 'Connection use was suspended before it could start.',
  })
}
