import { appEnvironment } from '@/config/appEnvironment'
import {
  prepareCourseDocument,
  SHORTEST_GRANT_MS,
  type CourseDocument,
  type CourseDocumentGrant,
} from '@/course/content/courseDocument'
import { COURSE_SESSION_HEADER } from '@/course/content/courseUrl'
import {
  coursePlaybackSource,
  mediaGrantOf,
  type CourseSourceResolver,
  type CourseVideoWindow,
} from '@/course/content/courseVideo'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { accessTokenOwner, subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { preparePlaybackSource } from '@/lib/http/playbackSource'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugLog } from '@/lib/telemetry/debugLog'
import { appState } from '@/platform/app-state'
import type { WebViewSource } from '@/platform/web-view/contract'
import { renewalScript } from './pageScripts'

export type StopReason = 'failure' | 'account-changed'

type Admission = { source: WebViewSource | null; stopReason: StopReason | null }

type Lesson = {
  lessonId: string
  pageUrl: string
  /** The grant that the lesson was opened with. */
  document: CourseDocument | undefined
  inject(script: string): void
}

type Run = Lesson & {
  owner: string
  ended: AbortController
  refreshing?: boolean
  /** When a request first failed after the ticket had run out. */
  lapsedAt?: number
}

const RENEW_AHEAD_MS = 300_000
const SOONEST_RENEWAL_MS = 1000
const RETRY_MS = 15_000
/** A ticket that ran out while nobody looked is often renewed as soon as the network has woken up, too. */
const LAPSED_RETRY_MS = 2000
const LAPSED_PATIENCE_MS = 30_000

/** Admits the lesson page, and keeps its ticket fresh while the same learner is in front of it. */
export class TicketKeeper {
  readonly #store = createSnapshotStore<Admission>({ source: null, stopReason: null })
  readonly subscribe = this.#store.subscribe
  readonly getSnapshot = this.#store.getSnapshot

  /** The grant that the page holds. */
  #grant: CourseDocumentGrant | undefined
  #timer: ReturnType<typeof setTimeout> | undefined

  get ticket(): string | undefined {
    return this.#grant?.ticket
  }

  start(lesson: Lesson): () => void {
    const run: Run = { ...lesson, owner: accessTokenOwner(), ended: new AbortController() }
    const stopAppState = appState.subscribe(() => {
      run.lapsedAt = undefined
      void this.#refresh(run)
    })
    // A microtask later: a new binding of the same owner passes through an unbound moment.
    const stopOwner = subscribeAccessTokenOwner(() =>
      queueMicrotask(() => accessTokenOwner() !== run.owner && this.#stop(run, 'account-changed')),
    )
    void this.#refresh(run)
    return () => {
      run.ended.abort()
      clearTimeout(this.#timer)
      this.#grant = undefined
      stopAppState()
      stopOwner()
    }
  }

  /** Where a lesson has grants for its media, nothing else is tried. */
  readonly resolveSource: CourseSourceResolver = async (window, signal) => {
    const base = appEnvironment.mediaWorkerBaseUrl
    const grants = this.#grant?.mediaPlayback
    if (!grants) return preparePlaybackSource(base, window.digest, signal)
    const source = coursePlaybackSource(base, window, grants)
    if (!source) throw new LocalizedError('课程视频播放凭据暂不可用')
    return source
  }

  /** The digest of the excerpt that is played in place of the whole media, if there is one. */
  mediaView(window: CourseVideoWindow): string | undefined {
    return mediaGrantOf(window, this.#grant?.mediaPlayback)?.view
  }

  async #refresh(run: Run): Promise<void> {
    const { signal } = run.ended
    if (signal.aborted) return
    clearTimeout(this.#timer)
    if (run.refreshing || appState.current() !== 'active') return
    run.refreshing = true
    const opening = openingGrant(run)
    try {
      const grant =
        !this.#grant && opening && opening.expiresAt > Date.now() + SHORTEST_GRANT_MS
          ? opening
          : await prepareCourseDocument(originOf(run), run.lessonId, signal)
      if (signal.aborted || accessTokenOwner() !== run.owner) return
      run.lapsedAt = undefined
      this.#deliver(run, grant)
      this.#refreshIn(
        run,
        Math.max(SOONEST_RENEWAL_MS, grant.expiresAt - Date.now() - RENEW_AHEAD_MS),
      )
    } catch {
      if (signal.aborted) return
      const now = Date.now()
      // Without a page, an opening grant is one that has run out: the lesson comes back after a gap.
      if (!this.#grant && !opening) return this.#stop(run, 'failure')
      if (this.#grant && now < this.#grant.expiresAt) return this.#refreshIn(run, RETRY_MS)
      run.lapsedAt ??= now
      if (now - run.lapsedAt < LAPSED_PATIENCE_MS) this.#refreshIn(run, LAPSED_RETRY_MS)
      else this.#stop(run, 'failure')
    } finally {
      run.refreshing = false
    }
  }

  #deliver({ lessonId, pageUrl, inject }: Run, grant: CourseDocumentGrant): void {
    const isFirst = !this.#grant
    this.#grant = grant
    if (!isFirst) return inject(renewalScript(grant.ticket))
    debugLog('course_web', 'authorized', { lessonId })
    this.#store.update({
      source: { uri: pageUrl, headers: { [COURSE_SESSION_HEADER]: grant.ticket } },
    })
  }

  #refreshIn(run: Run, milliseconds: number): void {
    this.#timer = setTimeout(() => void this.#refresh(run), milliseconds)
  }

  #stop({ ended }: Run, stopReason: StopReason): void {
    if (ended.signal.aborted) return
    ended.abort()
    clearTimeout(this.#timer)
    this.#store.update({ source: null, stopReason })
  }
}

const originOf = ({ pageUrl }: Lesson) => new URL(pageUrl).origin

/** The grant that the lesson was opened with, unless it is somebody else's. */
function openingGrant(run: Run): CourseDocumentGrant | undefined {
  const { origin, owner, grant } = run.document ?? {}
  return origin === originOf(run) && owner === run.owner ? grant : undefined
}
