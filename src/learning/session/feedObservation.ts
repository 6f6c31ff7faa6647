/*
 * Follows one feed through visits, views and playback samples, and sends product events about
 * them. A visit lasts while the feed is visible, and a view from the selection of a page until the
 * next. Selecting closes the open view with a summary before opening another, and samples add
 * watch time to the open view only. The events share the fields of the current visit, view and
 * group arrival, so state must be cleared after the event that describes it.
 */
import { captureProduct, productId } from '@/lib/reporting/productEvents'

export type FeedAudience = 'member' | 'guest'
export type UnavailableReason = 'feed_error' | 'empty_feed' | 'media_unavailable' | 'login_gate'

export type ObservedClip = {
  page: string
  clip: string
  group: string
  /** How many pages the group holds. */
  alternatives: number
}

/** From the selection of a page until the next one. */
type View = {
  id: string
  frame: boolean
  loops: number
  watchMs: number
  /** The UTC day of the last counted sample. Playback has started once there is one. */
  watchDay?: number
  /**
   * The last sample. It is undefined after an interruption or an end, and the next sample then
   * only sets a new baseline.
   */
  position?: { mediaMs: number; clockMs: number }
}

const DAY_MS = 86_400_000
// Samples further apart, or a position further ahead, come from a stall or a seek.
const LONGEST_SAMPLE_GAP_MS = 1500
const POSITION_TOLERANCE_MS = 180

/** Turns what the learner sees of a feed into product events. Outside a visit it sends none. */
export class FeedObservation {
  readonly audience: FeedAudience
  #visit: string | undefined
  #view: View | undefined
  /** One arrival in a group. It lasts while the learner moves sideways. */
  #occurrence: string | undefined
  /**
   * The occurrence already reported as explorable, which limits that event to one per arrival.
   */
  #explorable: string | undefined
  /**
   * The last reason sent. It suppresses repeats and replaces the outcome in the view's summary.
   */
  #reason: UnavailableReason | undefined
  /**
   * Kept outside a visit too, so that becoming visible can open a view for it.
   */
  #selected: ObservedClip | undefined

  constructor(audience: FeedAudience) {
    this.audience = audience
  }

  visitVisible(visible: boolean): void {
    if (visible && !this.#visit) {
      this.#visit = productId()
      captureProduct('feed_entered', this.#visitFields())
      this.select(this.#selected)
    } else if (!visible && this.#visit) {
      // Must come before the reset, since the summary still carries the visit, the occurrence and
      // the reason.
      this.close('left_feed')
      this.#visit = this.#occurrence = this.#reason = undefined
    }
  }

  select(clip?: ObservedClip): void {
    const previous = this.#selected
    // The same page with an open view only refreshes its details. After a return there is no view,
    // so the page is selected anew.
    if (clip && clip.page === previous?.page && this.#view) {
      this.#selected = clip
      this.observeAlternatives(clip.alternatives)
      return
    }
    // Runs while the previous clip is still selected, because the summary takes its clip and group
    // from there.
    this.close(clip ? 'changed_clip' : 'left_clip')
    this.#selected = clip
    if (!clip || !this.#visit) return

    // Moving from a1 to a2 in one group keeps the occurrence, and moving on to b1 starts another.
    if (!this.#occurrence || clip.group !== previous?.group) this.#occurrence = productId()
    this.#view = { id: productId(), frame: false, loops: 0, watchMs: 0 }
    this.#reason = undefined
    const { alternatives } = clip
    this.#capture('feed_clip_selected', { alternatives, direction: directionOf(previous, clip) })
    this.observeAlternatives(alternatives)
  }

  observeAlternatives(alternatives: number): void {
    if (!this.#view || alternatives < 2 || this.#explorable === this.#occurrence) return
    this.#explorable = this.#occurrence
    this.#capture('feed_group_explorable')
  }

  /** The id of the open view, unless another page or clip than the selected one is asked for. */
  correlation(id?: string): string | undefined {
    const { page, clip } = this.#selected ?? {}
    return id === undefined || id === page || id === clip ? this.#view?.id : undefined
  }

  unavailable(reason: UnavailableReason): void {
    if (!this.#visit || reason === this.#reason) return
    this.#reason = reason
    captureProduct('feed_unavailable', { ...this.#visitFields(), reason })
  }

  visibleFrame(page: string): void {
    const view = this.#viewOf(page)
    if (!view || view.frame) return
    view.frame = true
    this.#capture('feed_first_frame_visible')
  }

  interrupt(page: string): void {
    const view = this.#viewOf(page)
    if (view) view.position = undefined
  }

  advance(page: string, mediaMs: number, clockMs: number, rate: number): void {
    const view = this.#viewOf(page)
    // Nothing counts before the first frame was visible.
    if (!view?.frame || !Number.isFinite(mediaMs)) return
    const previous = view.position
    view.position = { mediaMs, clockMs }
    if (!previous) return

    const elapsed = clockMs - previous.clockMs
    const played = mediaMs - previous.mediaMs
    const isSteady = elapsed > 0 && elapsed <= LONGEST_SAMPLE_GAP_MS
    // At rate 2, 400 ms of clock time allow up to 980 ms of media. A rejected sample still became
    // the new baseline above.
    if (!isSteady || played <= 0 || played > elapsed * rate + POSITION_TOLERANCE_MS) return
    // Counts real time, not media time, and never more than has elapsed: 500 ms of media in 400 ms
    // at rate 1 count as 400.
    view.watchMs += Math.min(elapsed, played / rate)

    const day = Math.floor(Date.now() / DAY_MS)
    // A view that runs past midnight UTC reports once more for the new day.
    if (view.watchDay === undefined) this.#capture('feed_playback_started')
    else if (view.watchDay !== day) this.#capture('feed_watch_continued')
    view.watchDay = day
  }

  ended(page: string): void {
    const view = this.#viewOf(page)
    // An end without a counted sample is ignored. Clearing the position keeps a replay from being
    // measured against the end of the last run.
    if (view?.watchDay === undefined) return
    view.position = undefined
    view.loops += 1
    if (view.loops === 1) this.#capture('clip_watched_to_end')
  }

  fields() {
    return {
      ...this.#visitFields(),
      view_id: this.#view?.id,
      clip_id: this.#selected?.clip,
      group_id: this.#selected?.group,
      group_occurrence_id: this.#occurrence,
    }
  }

  close(outcome: 'left_feed' | 'changed_clip' | 'left_clip'): void {
    if (!this.#view) return
    const { watchMs, loops } = this.#view
    const summary = { watch_ms: Math.round(watchMs), loops, outcome: this.#reason ?? outcome }
    this.#capture('feed_view_summary', summary)
    this.#view = undefined
  }

  #viewOf(page: string): View | undefined {
    return page === this.#selected?.page ? this.#view : undefined
  }

  #visitFields() {
    return { audience: this.audience, feed_visit_id: this.#visit }
  }

  #capture(name: string, properties?: object): void {
    captureProduct(name, { ...this.fields(), ...properties })
  }
}

export const feeds = { guest: new FeedObservation('guest'), member: new FeedObservation('member') }

/** What an action on a page or clip adds to its own event. */
export function clipProductContext(id?: string): { surface: string; view_id?: string } {
  // Without an id, any open view matches, and the member feed is asked first.
  const view = feeds.member.correlation(id) ?? feeds.guest.correlation(id)
  return view ? { surface: 'free_feed', view_id: view } : { surface: 'clip' }
}

function directionOf(previous: ObservedClip | undefined, clip: ObservedClip) {
  // The same page again means that its view was closed in between, as when the feed comes back
  // into sight.
  if (!previous || previous.page === clip.page) return 'entry'
  return previous.group === clip.group ? 'horizontal' : 'vertical'
}
