import type { PlayableSpeech } from '@/media/speech/speechRequest'
import type { SpeechPlayer } from '@/media/speech/SpeechPlayer'

/** Speaks for the lesson page. The last request wins, also over one that is still being looked up. */
export class CourseSpeech {
  readonly #player: Pick<SpeechPlayer, 'play' | 'stop'>
  #turn: { key: string } | undefined

  constructor(player: Pick<SpeechPlayer, 'play' | 'stop'>) {
    this.#player = player
  }

  /** The key of the running speech. It begins with the id of its card. */
  get key(): string | undefined {
    return this.#turn?.key
  }

  /** Resolves when it has been said, cut off or left out. */
  async play(
    key: string,
    build: () => Promise<PlayableSpeech>,
    isWanted: () => boolean,
  ): Promise<void> {
    this.stop()
    const turn = (this.#turn = { key })
    try {
      const request = await build()
      if (this.#turn !== turn || !isWanted()) return
      await new Promise<void>((resolve, reject) =>
        this.#player.play(request, (error) => (error ? reject(error) : resolve())),
      )
    } finally {
      if (this.#turn === turn) this.#turn = undefined
    }
  }

  stop(): void {
    this.#turn = undefined
    this.#player.stop()
  }
}
