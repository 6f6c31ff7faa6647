import { deviceEnvironment } from '@/lib/device/deviceEnvironment'
import type { PlaybackGrant } from '@/lib/http/playbackSource'
import { LONGEST_TIMER_MS } from '@/lib/longestTimer'
import type { FeedClip } from '../FeedEntry'
import {
  GRANT_RENEWAL_BACKOFF_MS,
  GRANT_RENEWAL_LEAD_MS,
  grantOf,
  GRANTS_PER_REQUEST,
  isGrantLasting,
  readFeedPlaybackGrants,
  type PlaybackGrants,
} from '../sources/playbackGrants'
import type { TargetContract } from '../LearningStep'
import type { SessionRun } from './SessionRun'

const JOB = 'clip-playback-renewal'
const MISSING_JOB = 'clip-playback-missing'

/** Renews, shortly before they run out, the grants of clips that can't be played without one. */
export class GrantRenewal {
  readonly #run: SessionRun
  /** By clip id: no renewal before this time. */
  readonly #retryAfter = new Map<string, number>()
  /** The same for clips without a valid grant, each with the expiry of its old one. */
  readonly #askMissingAfter = new Map<string, number>()
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(run: SessionRun) {
    this.#run = run
  }

  /** Follows the pages at these indices, the selected one first. One timer serves them all. */
  schedule(indices: readonly number[]): void {
    const run = this.#run
    clearTimeout(this.#timer)
    if (!run.inView || deviceEnvironment().connected === false) return
    const watched = this.#renewals(indices)
    if (watched.length === 0) return
    const now = Date.now()
    const waitMs = Math.min(...watched.map(({ dueAt }) => dueAt)) - now
    if (waitMs > 0) {
      this.#timer = setTimeout(() => run.media.reconcileSoon(), Math.min(waitMs, LONGEST_TIMER_MS))
      return
    }

    // The request has room for the rest of the feed.
    const rest = this.#fromSelected().map((contract) => run.contracts.indexOf(contract))
    const due = this.#renewals([...indices, ...rest])
      .filter(({ dueAt }) => dueAt <= now)
      .map(({ clipId }) => clipId)
    const batch = [...new Set(due)].slice(0, GRANTS_PER_REQUEST)
    const isUrgent = watched.some(({ dueAt, expiresAt }) => Math.max(dueAt, expiresAt) <= now)
    const renew = (signal: AbortSignal, leaveLane: () => void) => {
      leaveLane()
      return this.#renew(batch, signal)
    }
    run.work.defer(JOB, renew, isUrgent ? 'current' : 'refresh')
  }

  /**
   * A first page from the device comes without grants, others run out, and only a grant lets a clip be
   * opened before the learner has arrived. Each is asked for until the server has answered: without
   * it the clip still plays, only later.
   */
  requestMissing(): void {
    const run = this.#run
    const missing = () =>
      this.#fromSelected()
        .map(({ card }) => card.clip)
        .filter((clip) => lacksGrant(clip) && this.#mayAsk(clip))
        .slice(0, GRANTS_PER_REQUEST)
    if (missing().length === 0) return
    run.work.defer(MISSING_JOB, (signal) => this.#supply(missing(), signal), 'prepare')
  }

  /** Counts a clip's grant as run out. */
  expire(clipId: string): void {
    this.#replaceGrants(({ clipId: id, playback }) =>
      id === clipId ? playback && { ...playback, expiresAt: 0 } : undefined,
    )
  }

  /** Lets a clip be renewed at once. */
  forgive(clipId: string): void {
    this.#retryAfter.delete(clipId)
  }

  forgiveAll(): void {
    if (this.#retryAfter.size === 0) return
    this.#retryAfter.clear()
    this.#run.media.reconcileSoon()
  }

  stop(): void {
    clearTimeout(this.#timer)
    this.#run.work.cancel(JOB)
  }

  /** What lies ahead first, then what lies behind. */
  #fromSelected(): readonly TargetContract[] {
    const { contracts, active } = this.#run
    const selected = active?.viewIndex ?? 0
    return [...contracts.slice(selected), ...contracts.slice(0, selected).reverse()]
  }

  #replaceGrants(replacementFor: (clip: FeedClip) => PlaybackGrant | undefined): void {
    this.#run.contracts = this.#run.contracts.map((contract) => {
      const { card } = contract
      const playback = replacementFor(card.clip)
      return playback
        ? { ...contract, card: { ...card, clip: { ...card.clip, playback } } }
        : contract
    })
  }

  #renewals(indices: readonly number[]) {
    return indices.flatMap((index) => {
      const { clipId, playback } = this.#run.contracts[index]?.card.clip ?? {}
      if (!clipId || !playback?.view) return []
      const { expiresAt } = playback
      const dueAt = Math.max(this.#retryAfter.get(clipId) ?? 0, expiresAt - GRANT_RENEWAL_LEAD_MS)
      return { clipId, expiresAt, dueAt }
    })
  }

  #mayAsk(clip: FeedClip): boolean {
    return (this.#askMissingAfter.get(grantName(clip)) ?? 0) <= Date.now()
  }

  async #supply(batch: readonly FeedClip[], signal: AbortSignal): Promise<void> {
    const askAfter = (time: number) => {
      for (const clip of batch) this.#askMissingAfter.set(grantName(clip), time)
    }
    askAfter(Infinity)
    const clipIds = batch.map(({ clipId }) => clipId)
    const grants = await readFeedPlaybackGrants(clipIds, signal).catch(() => undefined)
    if (!grants) return askAfter(Date.now() + GRANT_RENEWAL_BACKOFF_MS)
    this.#replaceGrants((clip) => {
      const fresh = grantOf(grants, clip.clipId)
      return lacksGrant(clip) && !fresh?.view ? fresh : undefined
    })
    this.#run.media.reconcileSoon()
  }

  async #renew(batch: readonly string[], signal: AbortSignal): Promise<void> {
    const run = this.#run
    const grants = await readGrantsOrNone(batch, signal)
    if (signal.aborted) return
    this.#replaceGrants(({ clipId, playback }) => {
      const fresh = grantOf(grants, clipId)
      // Another view is other media, which a page that has played would have to load anew.
      return fresh?.view === playback?.view || playback?.ticket === '' ? fresh : undefined
    })
    for (const clipId of batch) {
      const isRenewed = run.contracts.every(
        ({ card: { clip } }) =>
          clip.clipId !== clipId || !clip.playback?.view || isGrantLasting(clip.playback),
      )
      if (isRenewed) this.forgive(clipId)
      else this.#retryAfter.set(clipId, Date.now() + GRANT_RENEWAL_BACKOFF_MS)
    }
    run.media.reconcileSoon()
  }
}

const lacksGrant = ({ playback }: FeedClip) =>
  !playback || (!playback.view && playback.expiresAt <= Date.now())

const grantName = ({ clipId, playback }: FeedClip) => `${clipId}:${playback?.expiresAt}`

const readGrantsOrNone = (clipIds: readonly string[], signal: AbortSignal) =>
  readFeedPlaybackGrants(clipIds, signal).catch((): PlaybackGrants => ({}))
