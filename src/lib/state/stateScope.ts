import type { StateLease } from './stateRuntime'

export type Stop = () => void
/** Calls back whenever the owner may have changed, until it is stopped. */
export type OwnershipObserver = (onChange: () => void) => Stop

const nothing: Stop = () => {}

/**
 * The ownership boundary of a long-lived handle. Once its check has failed it stays closed, with
 * that first failure, even if the check would pass again.
 */
export class StateScope {
  closed = false
  failure: unknown
  readonly #check: () => void
  readonly #observe: OwnershipObserver

  constructor(check: () => void, observe: OwnershipObserver = () => nothing) {
    this.#check = check
    this.#observe = observe
  }

  assertCurrent(): void {
    if (this.closed) throw this.failure
    try {
      this.#check()
    } catch (error) {
      this.closed = true
      this.failure = error
      throw error
    }
  }

  get active(): boolean {
    return passes(() => this.assertCurrent())
  }

  /** Runs synchronous work. An ended scope's failure wins over the work's own error. */
  call<T>(work: () => T): T {
    this.assertCurrent()
    try {
      return work()
    } finally {
      this.assertCurrent()
    }
  }

  /** Runs work whose result may come later. It fails at once when the owner goes, unfinished or not. */
  async run<T>(work: () => T | PromiseLike<T>): Promise<T> {
    this.assertCurrent()
    try {
      return await this.#untilEnded(work)
    } finally {
      this.assertCurrent()
    }
  }

  #untilEnded<T>(work: () => T | PromiseLike<T>): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      let finished = false
      let stop = nothing
      const finish = (deliver: () => void): void => {
        if (finished) return
        finished = true
        stop()
        if (this.active) deliver()
        else reject(this.failure)
      }
      const end = (): void => {
        if (!this.active) finish(nothing)
      }
      stop = this.#observe(end)
      if (finished) return stop()
      const pending = new Promise<T>((settle) => {
        this.assertCurrent()
        settle(work())
      })
      pending.then(
        (value) => finish(() => resolve(value)),
        (error) => finish(() => reject(error)),
      )
    })
  }

  /** Hands on a source's notices. When the scope ends, the listener hears of it once, and then no more. */
  subscribe(source: (notify: () => void) => Stop, listener: () => void): Stop {
    if (!this.active) return nothing
    let stopped = false
    let stopSource = nothing
    let stopObserver = nothing
    const stop = (): void => {
      stopped = true
      const stops = [stopSource, stopObserver]
      stopSource = stopObserver = nothing
      for (const each of stops) each()
    }
    const notify = (): void => {
      if (stopped) return
      if (!this.active) stop()
      try {
        listener()
      } catch {
        // A listener's mistake must not keep the others from hearing.
      }
    }
    try {
      stopObserver = this.#observe(() => {
        if (!this.active) notify()
      })
      if (!stopped) stopSource = source(notify)
      if (stopped) stop() // ended meanwhile: release what was subscribed after the end
    } catch (error) {
      stop()
      throw error
    }
    return stop
  }
}

/** Asks a check that throws for a yes or a no. */
export function passes(check: () => void): boolean {
  try {
    check()
    return true
  } catch {
    return false
  }
}

/** The scope of work under a lease. It ends with the lease's signal, or when the owner changes. */
export function contextScope(lease: StateLease, onOwnerChange?: OwnershipObserver): StateScope {
  return new StateScope(lease.assertCurrent, (onChange) => {
    const { signal } = lease
    signal.addEventListener('abort', onChange)
    const stopOwner = onOwnerChange?.(onChange)
    if (signal.aborted) onChange()
    return () => {
      signal.removeEventListener('abort', onChange)
      stopOwner?.()
    }
  })
}
