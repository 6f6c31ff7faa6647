import type { StateLease, StateRuntime } from '@/lib/state/stateRuntime'

/** Where the batches of one flush come from, and what becomes of them. */
export type OutboxSource<Batch> = {
  next(lease: StateLease): Promise<Batch | null>
  /** Completes when the batch was uploaded and its outcome recorded. */
  send(lease: StateLease, batch: Batch): Promise<void>
  /** Takes the batch off the queue. */
  acknowledge(lease: StateLease, batch: Batch): Promise<void>
}

export type FlushOptions = {
  maxBatches: number
  /** In milliseconds, by the clock of the outbox. */
  deadline: number
  /** Whether the deadline ends the flush quietly, or as a failure. */
  yieldOnDeadline: boolean
}

/** The serial pump under every upload: one flush at a time, and none outlives its account operation. */
export class StateOutbox {
  #tail: Promise<unknown> = Promise.resolve()
  readonly #runtime: StateRuntime
  readonly #now: () => number

  constructor(runtime: StateRuntime, now = () => Date.now()) {
    this.#runtime = runtime
    this.#now = now
  }

  /** The number of batches that were sent and acknowledged. */
  async flush<Batch>(
    lease: StateLease,
    source: OutboxSource<Batch>,
    options: FlushOptions,
  ): Promise<number> {
    lease.assertCurrent()
    if (!Number.isSafeInteger(options.maxBatches) || options.maxBatches < 1) {
      throw new Error('Outbox maxBatches must be a positive integer.')
    }
    if (!Number.isFinite(options.deadline)) throw new Error('Outbox requires a finite deadline.')
    const work = () => this.#pump(lease, source, options)
    const flush = this.#tail.then(work, work)
    this.#tail = flush
    return this.#runtime.run(lease, () => flush)
  }

  async #pump<Batch>(
    lease: StateLease,
    source: OutboxSource<Batch>,
    options: FlushOptions,
  ): Promise<number> {
    let sent = 0
    while (sent < options.maxBatches && this.#hasTime(lease, options)) {
      const batch = await source.next(lease)
      if (!this.#hasTime(lease, options) || batch === null) break
      await source.send(lease, batch)
      lease.assertCurrent()
      // What was sent before a soft deadline is acknowledged in any case.
      if (!options.yieldOnDeadline) this.#hasTime(lease, options)
      await source.acknowledge(lease, batch)
      lease.assertCurrent()
      sent += 1
    }
    return sent
  }

  #hasTime(lease: StateLease, { deadline, yieldOnDeadline }: FlushOptions): boolean {
    lease.assertCurrent()
    if (this.#now() < deadline) return true
    if (yieldOnDeadline) return false
    throw new Error('State upload timed out; pending changes are retained.')
  }
}
