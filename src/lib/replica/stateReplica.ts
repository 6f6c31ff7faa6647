/*
 * Puts the work of a replica adapter in one queue, in which a step begins when the step before it
 * has succeeded or failed. Synchronisations belong to a lease and are checked against it between
 * their steps, while closing and clearing run without one. Callers with the same owner and epoch
 * share the newest synchronisation.
 */
import type { StateLease, StateRuntime } from '@/lib/state/stateRuntime'

export type ReplicaAdapter = {
  open(lease: StateLease): Promise<void>
  pull(lease: StateLease): Promise<void>
  /** Its failure doesn't fail the synchronisation. */
  prepare(lease: StateLease): Promise<void>
  settle(lease: StateLease): Promise<void>
  close(): Promise<void>
  clear(): Promise<void>
}

type Run = { owner: string; epoch: number; promise: Promise<void> }

/** Synchronises, closes and clears the replica strictly one after another. */
export class StateReplica {
  readonly #runtime: StateRuntime
  readonly #adapter: ReplicaAdapter
  #tail: Promise<unknown> = Promise.resolve()
  #recovery: Run | undefined

  constructor(runtime: StateRuntime, adapter: ReplicaAdapter) {
    this.#runtime = runtime
    this.#adapter = adapter
  }

  /** Joins a synchronisation under way, or waits for it and starts another with `afterCurrent`. */
  async synchronize(
    lease: StateLease,
    { afterCurrent = false }: { afterCurrent?: boolean } = {},
  ): Promise<void> {
    lease.assertCurrent()
    const { owner, epoch } = lease
    const running = this.#recovery
    if (!afterCurrent && running?.owner === owner && running.epoch === epoch) {
      return this.#runtime.wait(lease, running.promise)
    }
    const promise = this.#schedule(lease, async () => {
      await this.#adapter.open(lease)
      // Checked after each wait, so that a lease that ended during `open` doesn't go on to `pull`.
      lease.assertCurrent()
      await this.#adapter.pull(lease)
      lease.assertCurrent()
      await this.#prepare(lease)
      await this.#adapter.settle(lease)
      lease.assertCurrent()
    })
    const run: Run = { owner, epoch, promise }
    this.#recovery = run
    const forget = () => {
      // A later call with `afterCurrent` may have put its own run here already, and that one has
      // to stay joinable.
      if (this.#recovery === run) this.#recovery = undefined
    }
    promise.then(forget, forget)
    return promise
  }

  close(): Promise<void> {
    // Without a lease, closing also runs when the account's lease has ended.
    return this.#schedule(null, async () => {
      await this.#runtime.settleTransactions()
      await this.#adapter.close()
    })
  }

  clear(): Promise<void> {
    return this.#schedule(null, async () => {
      await this.#runtime.settleTransactions()
      await this.#adapter.clear()
    })
  }

  #schedule(lease: StateLease | null, step: () => Promise<void>): Promise<void> {
    const promise = Promise.allSettled([this.#tail]).then(async () => {
      lease?.assertCurrent()
      await step()
      lease?.assertCurrent()
    })
    this.#tail = promise
    // The tail holds the work itself, not this caller's wait for it, so the next step follows the
    // real end of the work.
    return lease ? this.#runtime.wait(lease, promise) : promise
  }

  async #prepare(lease: StateLease): Promise<void> {
    lease.assertCurrent()
    try {
      await this.#adapter.prepare(lease)
    } catch {
      // It only makes later reads faster.
    }
    lease.assertCurrent()
  }
}
