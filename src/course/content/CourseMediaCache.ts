/*
 * Prepares clips for a list of video windows, one after the other, and remembers the player's key
 * for each so that it can be released. A run takes the first listed window that it hasn't tried
 * and that isn't prepared, until none is left. Changing the list releases what is no longer on it,
 * and stopping releases everything. Work goes on only while the access token belongs to the owner
 * from the time of construction.
 */
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { preparePlaybackSource } from '@/lib/http/playbackSource'
import { debugLog } from '@/lib/telemetry/debugLog'
import { clipPreparation } from '@/platform/clip-preparation'
import { windowKey, type CourseSourceResolver, type CourseVideoWindow } from './courseVideo'

/** Keeps the next videos of a lesson ready in the player, for the account that it was made under. */
export class CourseMediaCache {
  readonly #owner = accessTokenOwner()
  /** The player's keys, by window. */
  readonly #prepared = new Map<string, string>()
  #priority: readonly CourseVideoWindow[]
  #resolve: CourseSourceResolver
  #active = false
  #run: AbortController | undefined

  constructor(mediaBaseUrl: string, priority: readonly CourseVideoWindow[]) {
    this.#priority = priority
    this.#resolve = ({ digest }, signal) => preparePlaybackSource(mediaBaseUrl, digest, signal)
  }

  /** What is wanted from now on, the most urgent first. */
  prioritize(priority: readonly CourseVideoWindow[]): void {
    this.#priority = priority
    this.#releaseAll((key) => !this.#isListed(key))
    if (this.#active) this.start()
  }

  start(resolve: CourseSourceResolver = this.#resolve): void {
    this.#resolve = resolve
    this.#active = true
    // A run reads the list anew at each turn, so it picks up a new order by itself. A second run
    // beside it could prepare the same window twice.
    if (!this.#run) void this.#fill()
  }

  stop(): void {
    this.#active = false
    this.#run?.abort()
    this.#run = undefined
    this.#releaseAll(() => true)
  }

  /**
   * A failed release is ignored, as the key has already been forgotten or was never kept.
   */
  release(preparationKey: string): void {
    clipPreparation.cancelPreparation(preparationKey).catch(() => {})
  }

  async #fill(): Promise<void> {
    const run = (this.#run = new AbortController())
    const { signal } = run
    // A window that fails is not tried again in this run, which would otherwise never end. A later
    // run may try it.
    const tried = new Set<string>()
    const isNext = (key: string) => !tried.has(key) && !this.#prepared.has(key)
    while (this.#isCurrent(signal)) {
      const window = this.#priority.find((each) => isNext(windowKey(each)))
      if (!window) break
      tried.add(windowKey(window))
      await this.#prepare(window, signal).catch(() => {
        if (!signal.aborted)
          debugLog('course_web', 'media_preload_deferred', { digest: window.digest })
      })
    }
    // After a stop and a new start the field holds the newer run, which an older one must not
    // clear.
    if (this.#run === run) this.#run = undefined
  }

  async #prepare(window: CourseVideoWindow, signal: AbortSignal): Promise<void> {
    // Asked after each wait, since the list, the run or the account may have changed meanwhile.
    const isWanted = () => this.#isCurrent(signal) && this.#isListed(windowKey(window))
    const source = await this.#resolve(window, signal)
    if (!isWanted()) return
    // The times that come with a source take precedence over those asked for.
    const { startMs, endMs } = source.window ?? window
    const preparationKey = await clipPreparation.prepare(source.uri, startMs, endMs, source.headers)
    if (!preparationKey) return
    // A clip that is ready too late is released at once, because no map entry would lead to its
    // key later.
    if (isWanted()) this.#prepared.set(windowKey(window), preparationKey)
    else this.release(preparationKey)
  }

  #releaseAll(matches: (key: string) => boolean): void {
    for (const [key, preparationKey] of this.#prepared) {
      if (!matches(key)) continue
      this.#prepared.delete(key)
      this.release(preparationKey)
    }
  }

  #isListed(key: string): boolean {
    return this.#priority.some((window) => windowKey(window) === key)
  }

  #isCurrent(signal: AbortSignal): boolean {
    return !signal.aborted && accessTokenOwner() === this.#owner
  }
}
