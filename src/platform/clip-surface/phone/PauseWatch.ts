import type { VideoPlayer } from 'expo-video'
import { watchHeadphones } from './headphones'

/** A player that buffers or begins again stands still for less. */
const STANDSTILL_MS = 500
/** Headphones by Bluetooth can take longer to begin. */
const START_MS = 2000

/** Notices when somebody else pauses a player, or lets it go on. */
export class PauseWatch {
  readonly #player: VideoPlayer
  readonly #report: (event: { paused: boolean }) => void
  #shouldPlay = false
  #stoppedAt = -Infinity
  #standstill: ReturnType<typeof setTimeout> | undefined
  #ignoreHeadphones = () => {}

  constructor(player: VideoPlayer, report: (event: { paused: boolean }) => void) {
    this.#player = player
    this.#report = report
  }

  /** What we have told the player. */
  expect(shouldPlay: boolean): void {
    this.#shouldPlay = shouldPlay
    clearTimeout(this.#standstill)
    if (shouldPlay) {
      this.#waitForStandstill({ forMs: START_MS })
      this.#ignoreHeadphones = watchHeadphones(this.#report)
    } else {
      this.#ignoreHeadphones()
      this.#stoppedAt = performance.now()
    }
  }

  /** What the player tells. */
  hear(isPlaying: boolean): void {
    clearTimeout(this.#standstill)
    if (isPlaying === this.#shouldPlay) return
    if (!isPlaying) return this.#waitForStandstill()
    // Each player has a media session: a headset's button can start one that waits out of sight.
    this.#player.pause()
    // Soon after our own pause, this is only late news of what went before.
    if (performance.now() - this.#stoppedAt >= STANDSTILL_MS) this.#report({ paused: false })
  }

  /**
   * For a call or another application's sound the system pauses a player, and doesn't start it again.
   * All that the player tells is that it stands still, as it does while it buffers.
   */
  #waitForStandstill({ isSeen = false, forMs = STANDSTILL_MS } = {}): void {
    this.#standstill = setTimeout(() => {
      if (this.#player.playing) return
      const isReady = this.#player.status === 'readyToPlay'
      if (isReady && isSeen) this.#report({ paused: true })
      // A busy phone may hear of the end of the file, and of the next loop, only after this timer.
      else this.#waitForStandstill({ isSeen: isReady, forMs })
    }, forMs / 2)
  }
}
