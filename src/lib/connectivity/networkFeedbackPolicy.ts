const RESTORED_QUIET_MS = 10_000
const UNSTABLE_QUIET_MS = 3_600_000
const UNSTABLE_QUIET_AFTER_CHANGE_MS = 600_000
const REPEATED_FAILURE_MS = 2_000

export type NetworkAvailability = 'available' | 'offline' | 'unknown'

/**
 * Decides when a learner hears about the network, so that trouble is told once and not at every
 * stutter. Restored notices count on the monotonic clocks, since the wall clock may jump.
 */
export class NetworkFeedbackPolicy {
  #bufferedClip = ''
  #nextWeakNotice = 0
  #networkChangeNoticesRegistered = false
  readonly #sceneHistory = new Map<'full-feed', number>()
  #online: boolean | null | undefined
  #restoredUntil: number | undefined
  #lastFailure: { message: string; at: number } | undefined

  /** From now on the learner has seen the network fail, and wants to hear when it is back. */
  registerNetworkChangeNotices(): void {
    this.#networkChangeNoticesRegistered = true
  }

  /** Whether to show a restored notice now. */
  restored(uptimeMs: number, elapsedMs: number, durationMs: number): boolean {
    if (!this.#networkChangeNoticesRegistered) return false
    const last = this.#sceneHistory.get('full-feed')
    if (last !== undefined && uptimeMs - last <= RESTORED_QUIET_MS) return false
    this.#sceneHistory.set('full-feed', uptimeMs)
    this.#restoredUntil = elapsedMs + durationMs
    return true
  }

  /** How long the restored notice still has to be seen. */
  restoredRemaining(elapsedMs: number): number {
    const remaining = (this.#restoredUntil ?? elapsedMs) - elapsedMs
    if (remaining > 0) return remaining
    this.#restoredUntil = undefined
    return 0
  }

  consumeRestoration(): void {
    this.#restoredUntil = undefined
  }

  /** What to say of a clip that is buffering, if anything. */
  buffering(
    clipId: string,
    network: NetworkAvailability,
    now: number,
  ): 'offline' | 'unstable' | undefined {
    if (network === 'offline') return 'offline'
    if (network !== 'available') return undefined
    if (clipId !== this.#bufferedClip) {
      this.#bufferedClip = clipId // a first stutter is nothing to talk about
      return undefined
    }
    if (now < this.#nextWeakNotice) return undefined
    this.#nextWeakNotice = now + UNSTABLE_QUIET_MS
    return 'unstable'
  }

  /** Whether the connectivity differs from the last one. A change makes news welcome sooner. */
  networkChanged(connected: boolean | null): boolean {
    if (connected === this.#online) return false
    this.#online = connected
    this.#nextWeakNotice += UNSTABLE_QUIET_AFTER_CHANGE_MS - UNSTABLE_QUIET_MS
    return true
  }

  /** Whether to show this failure, or leave it at the one that was just shown. */
  failure(message: string, at: number): boolean {
    const last = this.#lastFailure
    if (last && last.message === message && at - last.at <= REPEATED_FAILURE_MS) return false
    this.#lastFailure = { message, at }
    return true
  }
}

/** One memory for all notices, whoever shows them. */
export const networkFeedbackPolicy = new NetworkFeedbackPolicy()
