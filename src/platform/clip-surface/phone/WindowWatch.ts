/** How often a running player tells where it is. */
export const POSITION_INTERVAL_MS = 50
/** No timer is more exact than this. */
const END_TOLERANCE_MS = 4
/** After a jump back, a player can tell its old position for so long. */
const OLD_POSITION_MS = 500

/** Finds the end of a window, which nearly always comes between two positions that a player tells. */
export class WindowWatch {
  readonly #reachEnd: () => void
  #positionMs = 0
  /** Where and when the player jumped back from. */
  #left: { positionMs: number; at: number } | undefined
  #endTimer: ReturnType<typeof setTimeout> | undefined

  constructor(reachEnd: () => void) {
    this.#reachEnd = reachEnd
  }

  /** Until the player is known to have arrived. */
  get isJumpingBack(): boolean {
    return this.#left !== undefined
  }

  /** Tells whether the player is at that position, and in the window. */
  follow(positionMs: number, { endMs, rate }: { endMs: number; rate: number }): boolean {
    if (this.#isOld(positionMs)) return false
    this.#positionMs = positionMs
    this.rest()
    const remainingMs = (endMs - positionMs) / rate
    if (remainingMs <= END_TOLERANCE_MS) {
      this.#reachEnd()
      return false
    }
    // The next position would come too late.
    if (remainingMs <= POSITION_INTERVAL_MS)
      this.#endTimer = setTimeout(this.#reachEnd, remainingMs)
    return true
  }

  /** The player is told to go there. */
  jump(toMs: number): void {
    this.rest()
    const isBack = toMs < this.#positionMs
    this.#left = isBack ? { positionMs: this.#positionMs, at: performance.now() } : undefined
    this.#positionMs = toMs
  }

  /** The player stands still. */
  rest(): void {
    clearTimeout(this.#endTimer)
  }

  #isOld(positionMs: number): boolean {
    if (!this.#left) return false
    const { positionMs: leftMs, at } = this.#left
    if (positionMs >= leftMs && performance.now() - at < OLD_POSITION_MS) return true
    this.#left = undefined
    return false
  }
}
