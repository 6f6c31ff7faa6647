import { playbackSourceFromGrant, type PlaybackSource } from '@/lib/http/playbackSource'
import { clipPreparation } from '@/platform/clip-preparation'
import type { TargetContract } from '../LearningStep'
import type { ActiveSession } from '../sessionState'
import type { SessionRun } from './SessionRun'

type FirstClip = { stepId: string; key: string; startMs: number; endMs: number }

/** Has the player open the first clip of a start before there is a page to show it on. */
export class StartupPreparation {
  readonly #run: SessionRun
  /** The first clip, for as long as it waits for its source. */
  #waiting: FirstClip | undefined
  #preparation: Promise<string | null | undefined> | undefined

  constructor(run: SessionRun) {
    this.#run = run
  }

  prepare({ step, card }: TargetContract): void {
    const { inView, surroundings, replica, media } = this.#run
    const { playback, material } = card.clip
    const { mediaDigest, playbackStartMs: startMs, playbackEndMs: endMs } = material
    if (!inView || surroundings.memoryConstrained || !replica) return
    if (!mediaDigest || startMs === undefined || endMs === undefined) return

    const key = playback?.view ?? mediaDigest
    const clip = { stepId: step.stepId, key, startMs, endMs }
    const source = playbackSourceFromGrant(replica.mediaBaseUrl, mediaDigest, playback)
    if (source) {
      media.sources.seed(replica.mediaBaseUrl, key, source)
      this.#dispatch(clip, source)
    } else this.#waiting = clip
  }

  /** Sees every state before it is published. */
  follow({ pages, viewIndex }: ActiveSession): void {
    const clip = this.#waiting
    if (!clip) return
    const source = this.#run.media.sources.state(clip.key)
    if (pages[viewIndex]?.step.stepId !== clip.stepId) this.#waiting = undefined
    else if (source.status === 'ready') this.#dispatch(clip, source)
  }

  /** Releases the preparation, also one that the player hasn't finished yet. */
  stop(): void {
    this.#preparation
      ?.then((key) => (key ? clipPreparation.cancelPreparation(key) : undefined))
      .catch(() => {})
    this.#waiting = this.#preparation = undefined
  }

  #dispatch(clip: FirstClip, { uri, headers, window }: PlaybackSource): void {
    const { startMs, endMs } = window ?? clip
    this.#waiting = undefined
    // Without it the page opens its clip by itself.
    this.#preparation = clipPreparation
      .prepare(uri, startMs, endMs, headers, true)
      .catch(() => null)
  }
}
