import {
  StateOperationEndedError,
  type StateLease,
  type StateRuntime,
} from '@/lib/state/stateRuntime'

type Run = { owner: string; epoch: number; promise: Promise<void> }

/** Opens the account's data once for each owner and epoch, one opening after another. */
export class StateInitialization {
  readonly #runtime: StateRuntime
  #tail: Promise<unknown> = Promise.resolve()
  #current: Run | undefined

  constructor(runtime: StateRuntime) {
    this.#runtime = runtime
  }

  async run(lease: StateLease, step: () => Promise<void>): Promise<void> {
    lease.assertCurrent()
    const { owner, epoch } = lease
    if (this.#current?.owner === owner && this.#current.epoch === epoch) {
      const joined = this.#current.promise.catch((error: unknown) => {
        // The same owner can have a new lease while the opening still runs under the ended one.
        if (error instanceof StateOperationEndedError) return this.run(lease, step)
        throw error
      })
      return this.#runtime.wait(lease, joined)
    }
    const promise = this.settled().then(async () => {
      lease.assertCurrent()
      await step()
      lease.assertCurrent()
    })
    const run: Run = { owner, epoch, promise }
    this.#tail = promise
    this.#current = run
    promise.catch(() => {
      if (this.#current === run) this.#current = undefined
    })
    return this.#runtime.wait(lease, promise)
  }

  /** Completes with the last opening, whether that succeeds or not. */
  async settled(): Promise<void> {
    await Promise.allSettled([this.#tail])
  }

  /** The next `run` opens again. */
  reset(): void {
    this.#current = undefined
  }
}
