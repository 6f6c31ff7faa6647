/*
 * Holds the single video that the page currently asks for and publishes it as a snapshot. Each
 * control from the page is decoded first, then either adjusts the current video, when the id
 * matches, or replaces it. A lesson video appears at once with its material and gets its source
 * later, after an asynchronous preparation; a completion video gets its source immediately from
 * the page's address and ticket. Replacing or clearing aborts a preparation in progress, and
 * events are passed on only for the id that is still current.
 */
import { parseUrl } from '@/course/content/courseUrl'
import type { CourseSourceResolver, CourseVideoWindow } from '@/course/content/courseVideo'
import { cardVideos } from '@/course/model/cardContent'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import type { PlaybackSource } from '@/lib/http/playbackSource'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { asRecord } from '@/lib/valueChecks'
import type { CourseVideoControl, CourseVideoEvent } from './protocol'

/** A completion video has no material. */
export type CourseVideoSelection = {
  control: CourseVideoControl
  material?: CourseVideoWindow
  source: PlaybackSource
}

/** The lesson page's address, and the ticket that admits to its files. */
export type CompletionVideoContext = { uri: string; ticket: string | undefined }

type Dependencies = {
  lesson: CourseEnvelope
  send(id: string, event: CourseVideoEvent): void
  prepare: CourseSourceResolver
}

const LONGEST_ID = 80
const FARTHEST = 8192
/**
 * Tested against what remains of the address after the build's folder, so the anchors also rule
 * out a query, a fragment or a deeper folder.
 */
const COMPLETION_FILE = /^assets\/fox-completion-[\w-]{8}\.mp4$/

/** The one video that the page wants beneath it. What breaks a rule changes nothing. */
export class CourseVideo {
  /**
   * Empty while no video is wanted. A control without a source is a video still being prepared, or
   * one whose preparation failed.
   */
  readonly #store = createSnapshotStore<Partial<CourseVideoSelection>>({})
  readonly subscribe = this.#store.subscribe
  readonly getSnapshot = this.#store.getSnapshot

  readonly #dependencies: Dependencies
  #preparation: AbortController | undefined

  constructor(dependencies: Dependencies) {
    this.#dependencies = dependencies
  }

  /** Without a context, completion videos are ignored. */
  update(asked: unknown, context?: CompletionVideoContext): void {
    const control = decodeControl(asked)
    if (!control || (control.kind === 'completion' && !context)) return
    const prior = this.getSnapshot().control
    // A known id may move, pause or change its rate, and keeps its material and source. With
    // another subject the whole control is dropped, so a different video needs a new id.
    if (prior?.id === control.id) {
      if (subjectOf(prior) === subjectOf(control)) this.#store.update({ control })
    } else if (control.kind === 'completion') {
      const source = context && completionSource(control.asset, context)
      if (source) this.#replace({ control, source })
      else this.#dependencies.send(control.id, { kind: 'error' })
    } else {
      const card = this.#dependencies.lesson.cards.find(({ id }) => id === control.cardId)
      const material = card && cardVideos(card).find(({ id }) => id === control.materialId)
      if (material) void this.#show(control, { ...material, cardId: control.cardId })
    }
  }

  /** With an id, only when that is still the current one. */
  clear(id?: string): void {
    if (id === undefined || id === this.getSnapshot().control?.id) this.#replace({})
  }

  /**
   * An arrow field keeps `this` when the function is handed on as a callback. An event from a
   * video that has since been replaced is dropped here.
   */
  readonly report = (id: string, event: CourseVideoEvent): void => {
    if (id === this.getSnapshot().control?.id) this.#dependencies.send(id, event)
  }

  async #show(control: CourseVideoControl, material: CourseVideoWindow): Promise<void> {
    // This comes before the new controller is stored, because `#replace` aborts whichever
    // controller is held. In the other order the new preparation would be cancelled at once.
    this.#replace({ control, material })
    if (!material.digest) return
    const { signal } = (this.#preparation = new AbortController())
    const owner = accessTokenOwner()
    // A rejection becomes a missing source, which is reported as an error below, unless the abort
    // or a change of account has already made the result irrelevant.
    const source = await this.#dependencies.prepare(material, signal).catch(() => undefined)
    if (signal.aborted || accessTokenOwner() !== owner) return
    if (source) this.#store.update({ source })
    else this.report(control.id, { kind: 'error' })
  }

  /**
   * All three fields are written, absent ones as undefined, since an update merges into the
   * snapshot. Otherwise the source of the previous video would stay beside the new control.
   */
  #replace({ control, material, source }: Partial<CourseVideoSelection>): void {
    this.#preparation?.abort()
    this.#store.update({ control, material, source })
  }
}

/** The ticket goes with the request, so the page may name nothing but a file of its own build. */
export function completionSource(
  asset: string,
  { uri, ticket }: CompletionVideoContext,
): PlaybackSource | undefined {
  // The asset is resolved against the page's address before any comparison, so `../` and `//host`
  // forms are judged by where they lead.
  const [base, target] = [parseUrl(uri), parseUrl(asset, uri)]
  if (!base || !target || !ticket) return undefined
  const folder = base.origin + base.pathname
  const isOwnFile =
    target.href.startsWith(folder) && COMPLETION_FILE.test(target.href.slice(folder.length))
  return isOwnFile
    ? { uri: target.href, headers: { Cookie: `__Secure-mivelo_course=${ticket}` } }
    : undefined
}

/**
 * Builds a new object from checked values, so further properties sent by the page do not reach the
 * snapshot. Undefined means that some value broke a rule.
 */
function decodeControl(value: unknown): CourseVideoControl | undefined {
  const { id, bounds, paused, rate, kind, asset, cardId, materialId } = asRecord(value)
  const { left, top, width, height } = asRecord(bounds)
  const isPlaced =
    isLength(left) &&
    isLength(top) &&
    isLength(width) &&
    isLength(height) &&
    width > 0 &&
    height > 0
  const isPlayable =
    typeof paused === 'boolean' && typeof rate === 'number' && rate >= 0.25 && rate <= 2
  if (typeof id !== 'string' || id.length > LONGEST_ID || !isPlaced || !isPlayable) return undefined
  const common = { id, bounds: { left, top, width, height }, paused, rate }
  if (kind === 'completion')
    return typeof asset === 'string' && rate === 1 ? { ...common, kind, asset } : undefined
  return typeof cardId === 'string' && typeof materialId === 'string'
    ? { ...common, cardId, materialId }
    : undefined
}

/**
 * NaN and the infinities fail the comparison too. Negative positions pass, which lets a video be
 * scrolled partly out of view.
 */
const isLength = (value: unknown): value is number =>
  typeof value === 'number' && Math.abs(value) < FARTHEST

/**
 * Encoding the list keeps the two ids apart: `a` with `bc` differs from `ab` with `c`, which plain
 * joining would confuse.
 */
const subjectOf = (control: CourseVideoControl) =>
  JSON.stringify(
    control.kind === 'completion' ? [control.asset] : [control.cardId, control.materialId],
  )
