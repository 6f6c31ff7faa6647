import { capturePlaybackFault, PlaybackFailureError } from '@/lib/errors/requestErrors'
import type { StreamEntry } from '../sessionState'
import type { SessionRun } from './SessionRun'

/** What the pages' players say. Frames and ends count only on the selected page. */
export class PlayerReports {
  readonly #run: SessionRun
  readonly #refusedClips = new Set<string>()

  constructor(run: SessionRun) {
    this.#run = run
  }

  ready(stepId: string): void {
    const found = this.#playable(stepId)
    if (found?.page.playerReady) return
    if (found) this.#run.patchPage(found.index, { playerReady: true })
    this.#run.media.reconcileSoon()
  }

  released(stepId: string): void {
    const found = this.#playable(stepId)
    if (found?.page.playerReady) this.#run.patchPage(found.index, { playerReady: false })
  }

  firstFrame(stepId: string): void {
    const run = this.#run
    const found = this.#playable(stepId)
    if (!found?.isSelected) return
    if (!found.page.firstFrameReady) {
      run.patchPage(found.index, { firstFrameReady: true, playerReady: true })
    }
    run.media.reconcileSoon()
    run.pull.continueIfDue()
  }

  ended(stepId: string): void {
    const found = this.#playable(stepId)
    if (!found?.isSelected || found.page.watchedToEnd || !found.page.firstFrameReady) return
    this.#run.patchPage(found.index, { watchedToEnd: true })
  }

  failed(stepId: string, error: Error): void {
    const { media, grants } = this.#run
    const found = this.#playable(stepId)
    if (!found) return
    const { clipId } = found.page.step.clip
    const key = media.keyAt(found.index)
    // The server's clock says when a ticket has run out. Asking with it again would never help.
    const refused = isRefusal(error)
    if (refused) grants.expire(clipId)
    // The learner's token or a renewed grant serves instead, unless that was refused, too.
    if (refused && !this.#refusedClips.has(clipId)) media.sources.forget(key)
    else media.sources.fail(key, error)
    if (refused) this.#refusedClips.add(clipId)
    capturePlaybackFault('feed', error, { clipId, stepId })
    this.#run.update()
    if (refused) media.reconcileSoon()
  }

  #playable(stepId: string) {
    const { active, pageList } = this.#run
    const index = pageList.indexOf(stepId)
    const page = active?.pages[index]
    if (!page || page.contentUnavailable) return undefined
    return { page, index, isSelected: index === active.viewIndex }
  }
}

/** The learner saw this page, with all of its content. */
export const wasShown = (page: StreamEntry) =>
  page.firstFrameReady && page.mediaStatus === 'ready' && !page.contentPending

const isRefusal = (error: Error) =>
  error instanceof PlaybackFailureError &&
  [error.cause, ...error.cause.causes].some(
    ({ httpStatus }) => httpStatus === 401 || httpStatus === 403,
  )
