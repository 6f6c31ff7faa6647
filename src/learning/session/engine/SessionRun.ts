import { keepClipMaterials } from '@/lib/replica/trimClipMaterials'
import { WorkOwner } from '@/lib/work/workScheduler'
import { LearningClipTopology } from '../LearningClipTopology'
import type { TargetContract } from '../LearningStep'
import type { ActiveSession, SessionSnapshot, SessionState, StreamEntry } from '../sessionState'
import type { FeedReplica } from '../sources/fetchFeedSelection'
import { ContentBinding } from './ContentBinding'
import { FeedOpening } from './FeedOpening'
import { PageList } from './PageList'
import { FeedPull } from './FeedPull'
import { GrantRenewal } from './GrantRenewal'
import { Mastery } from './Mastery'
import { MediaWindow } from './MediaWindow'
import { PlanRefresh } from './PlanRefresh'
import { PlayerReports } from './PlayerReports'
import { Reviews } from './Reviews'
import { SidewaysClips } from './SidewaysClips'
import { StartupPreparation } from './StartupPreparation'

/** What outlives the runs of a session. */
export type SessionSurroundings = {
  /** The application is in front and the feed is enabled. */
  mediaActive: boolean
  /** The feed is on the screen. */
  mediaVisible: boolean
  /** The page that ends the feed is on the screen instead. */
  endVisible: boolean
  memoryConstrained: boolean
  /** The mastered words as they were last seen. */
  masterySignature: string | undefined
}

export type RunSetup = {
  spaceId: string
  userId: string
  contentKey: string | undefined
  surroundings: SessionSurroundings
  notify: () => void
}

/**
 * One feed from its start to its end: the state that its parts share, and the parts. A restart makes
 * a new run, so nothing has to be reset, and work that outlasts its run finds `active` gone.
 */
export class SessionRun {
  readonly spaceId: string
  readonly userId: string
  readonly surroundings: SessionSurroundings
  readonly work = new WorkOwner()
  readonly topology = new LearningClipTopology()
  /** One for each page, at the same index. */
  contracts: readonly TargetContract[] = []
  replica: FeedReplica | undefined

  readonly pull: FeedPull
  readonly pageList = new PageList(this)
  readonly plan = new PlanRefresh(this)
  readonly reviews = new Reviews(this)
  readonly mastery = new Mastery(this)
  readonly opening = new FeedOpening(this)
  readonly content = new ContentBinding(this)
  readonly sideways = new SidewaysClips(this)
  readonly media = new MediaWindow(this)
  readonly grants = new GrantRenewal(this)
  readonly startup = new StartupPreparation(this)
  readonly player = new PlayerReports(this)

  readonly #notify: () => void
  readonly #releaseMaterials = keepClipMaterials(() => this.contracts.map(({ clipId }) => clipId))
  #state: SessionState = { status: 'starting' }
  #ended = false

  constructor({ spaceId, userId, contentKey, surroundings, notify }: RunSetup) {
    this.spaceId = spaceId
    this.userId = userId
    this.surroundings = surroundings
    this.#notify = notify
    this.pull = new FeedPull(this, contentKey)
  }

  get ended(): boolean {
    return this.#ended
  }

  /** The state, while there is a feed. Read it again after every wait. */
  get active(): ActiveSession | undefined {
    return !this.#ended && this.#state.status === 'active' ? this.#state : undefined
  }

  /** Whether the learner is looking at a clip. No media is fetched for one that nobody sees. */
  get inView(): boolean {
    const { mediaActive, mediaVisible } = this.surroundings
    return !this.#ended && mediaActive && mediaVisible
  }

  /** Whether the learner may want more words: also at the end of the feed. */
  get wantsWords(): boolean {
    const { mediaActive, endVisible } = this.surroundings
    return this.inView || (!this.#ended && mediaActive && endVisible)
  }

  snapshot(): SessionSnapshot {
    const state = this.#state
    return state.status === 'active' ? { ...state, ...this.pull.continuation() } : state
  }

  notify(): void {
    if (!this.#ended) this.#notify()
  }

  publish(state: SessionState): void {
    if (this.#ended) return
    const before = this.#state
    if (state.status === 'active') {
      if (state.pages.length !== this.contracts.length) {
        throw new Error('Each page of the feed needs its contract.')
      }
      this.startup.follow(state)
      this.topology.update(state.pages, state.viewIndex)
      const pages = state.pages.map((page, index) => this.media.project(page, index))
      const isSame = pages.every((page, index) => page === state.pages[index])
      this.#state = isSame ? state : { ...state, pages }
    } else {
      this.topology.clear()
      this.#state = state
    }
    if (this.#state !== before) this.#notify()
  }

  /** Publishes a change of the active state. Without one, only what the media says now. */
  update(change?: Partial<ActiveSession>): void {
    const { active } = this
    if (active) this.publish(change ? { ...active, ...change } : active)
  }

  /** Changes the pages for which `changeOf` gives something. Publishes only when there are any. */
  patchPages(changeOf: (page: StreamEntry, index: number) => Partial<StreamEntry> | false): void {
    const before = this.active?.pages ?? []
    const pages = before.map((page, index) => {
      const change = changeOf(page, index)
      return change ? { ...page, ...change } : page
    })
    if (pages.some((page, index) => page !== before[index])) this.update({ pages })
  }

  patchPage(index: number, change: Partial<StreamEntry>): void {
    this.patchPages((_, at) => at === index && change)
  }

  end(): void {
    this.#ended = true
    this.work.dispose()
    this.#releaseMaterials()
    for (const part of [
      this.pull,
      this.opening,
      this.reviews,
      this.grants,
      this.startup,
      this.media,
    ]) {
      part.stop()
    }
  }
}
