import { LocalizedError } from '@/lib/errors/errorMessage'
import { toError } from '@/lib/errors/toError'
import {
  playbackSourceFromGrant,
  preparePlaybackSource,
  type PlaybackGrant,
  type PlaybackSource,
} from '@/lib/http/playbackSource'
import { debugLog } from '@/lib/telemetry/debugLog'
import { WorkOwner } from '@/lib/work/workScheduler'
import { retainMedia } from '@/media/cache/retainMedia'

export type MediaSourceState =
  | { status: 'idle' | 'loading' }
  | ({ status: 'ready' } & PlaybackSource)
  | { status: 'error'; error: Error }

/** A media key is the digest of what is played: of a grant's view, or else of the clip's media. */
export type MediaWish = {
  base: string
  /** The current page's first. */
  keys: readonly string[]
  enabled: boolean
  /** Whether the neighbours get their sources now, too. */
  eager: boolean
  /** Whether sources that are ready are made anew. */
  refresh: boolean
  grants: ReadonlyMap<string, PlaybackGrant>
  /** Keys that only a grant can open. */
  scopedKeys: ReadonlySet<string>
}

const IDLE: MediaSourceState = { status: 'idle' }
const LOADING: MediaSourceState = { status: 'loading' }
const NO_MEDIA: MediaSourceState = {
  status: 'error',
  error: new LocalizedError('当前例句缺少视频材料。'),
}

/**
 * The playback sources of a feed. They come from grants at no cost; only the current page's is asked
 * of the network when no grant serves. A failure stays until it is forgotten or no longer wanted.
 */
export class LearningMedia {
  readonly #changed: () => void
  readonly #work = new WorkOwner()
  readonly #results = new Map<string, MediaSourceState>()
  #base = ''
  #enabled = true
  #wanted: readonly string[] = []
  #scopedKeys: ReadonlySet<string> = new Set()
  #task: { key: string } | undefined
  #release: (() => void) | undefined

  /** `changed` is called when a preparation has ended. */
  constructor(changed: () => void) {
    this.#changed = changed
  }

  state(key: string | undefined): MediaSourceState {
    if (!key) return NO_MEDIA
    return this.#task?.key === key ? LOADING : (this.#results.get(key) ?? IDLE)
  }

  /** Takes the first clip's source before there are pages to want it. */
  seed(base: string, key: string, source: PlaybackSource): void {
    if (this.#base && this.#base !== base) return
    this.#base = base
    if (this.state(key) === IDLE) this.#results.set(key, { status: 'ready', ...source })
  }

  update({ base, keys, enabled, eager, refresh, grants, scopedKeys }: MediaWish): void {
    const [playing] = this.#wanted
    if (base !== this.#base) {
      this.#cancel()
      this.#results.clear()
    }
    this.#base = base
    this.#enabled = enabled
    this.#scopedKeys = scopedKeys
    this.#want(enabled ? [...new Set(keys)] : [])

    for (const [position, key] of this.#wanted.entries()) {
      const result = this.#results.get(key)
      // A source that is being played is never pulled away because of its age.
      const isSpent =
        result?.status === 'ready' && (refresh || (key !== playing && hasExpired(result)))
      if (isSpent) this.#results.delete(key)
      if (position === 0 || eager) this.#fillFromGrant(key, grants.get(key))
    }
    if (this.#task?.key !== this.#wanted[0]) this.#cancel()
    for (const key of this.#results.keys()) {
      if (!this.#wanted.includes(key)) this.#results.delete(key)
    }
    this.#prepareCurrent()
  }

  fail(key: string | undefined, error: Error): void {
    if (!key) return
    if (this.#task?.key === key) this.#cancel()
    this.#results.set(key, { status: 'error', error })
  }

  /** The next update gets this key a new source. */
  forget(key: string | undefined): void {
    if (key) this.#results.delete(key)
  }

  /** Stops preparing, and keeps what is there. */
  suspend(): void {
    this.#enabled = false
    this.#cancel()
  }

  dispose(): void {
    this.suspend()
    this.#release?.()
    this.#release = undefined
    this.#wanted = []
    this.#results.clear()
  }

  #want(keys: readonly string[]): void {
    if (keys.join() === this.#wanted.join()) return
    this.#wanted = keys
    // In this order, or the cache might trim a file that both lists hold.
    const release = retainMedia(keys)
    this.#release?.()
    this.#release = release
  }

  #fillFromGrant(key: string, grant: PlaybackGrant | undefined): void {
    const source = !this.#results.has(key) && playbackSourceFromGrant(this.#base, key, grant)
    if (!source) return
    if (this.#task?.key === key) this.#cancel()
    this.#results.set(key, { status: 'ready', ...source })
    debugLog('playback', 'feed media source', { key, outcome: 'list-grant' })
  }

  #prepareCurrent(): void {
    const [key] = this.#wanted
    if (!this.#enabled || this.#task || !key) return
    if (this.#scopedKeys.has(key) || this.#results.has(key)) return
    const task = (this.#task = { key })
    const finish = (result: MediaSourceState) => {
      if (this.#task !== task) return
      this.#task = undefined
      this.#results.set(key, result)
      debugLog('playback', 'feed media source', { key, outcome: result.status })
      this.#changed()
    }
    this.#work
      .run(key, 'current', (signal) => preparePlaybackSource(this.#base, key, signal))
      .then(
        (source) => finish({ status: 'ready', ...source }),
        (error: unknown) =>
          finish({
            status: 'error',
            error: toError(error),
          }),
      )
  }

  #cancel(): void {
    if (this.#task) this.#work.cancel(this.#task.key)
    this.#task = undefined
  }
}

const hasExpired = ({ expiresAt = Infinity }: PlaybackSource) => expiresAt <= Date.now()
