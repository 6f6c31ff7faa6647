import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { playbackSourceFromGrant, type PlaybackGrant } from '@/lib/http/playbackSource'
import type { ActiveSession, StreamEntry } from '../sessionState'
import { LearningMedia } from './LearningMedia'
import { LearningMediaPreloader } from './LearningMediaPreloader'
import { grantOfPage, mediaKeyOf, withMediaState } from './pageMedia'
import type { SessionRun } from './SessionRun'

const NEARBY_PAGES = 5

/** Decides which pages have a source and are fetched ahead: the selected one and a few around it. */
export class MediaWindow {
  readonly sources = new LearningMedia(() => {
    this.#run.update()
    this.reconcileSoon()
  })
  readonly #run: SessionRun
  readonly #preloader = new LearningMediaPreloader()
  readonly #unsubscribe = subscribeDeviceEnvironment(() => this.reconcileSoon())
  #timer: ReturnType<typeof setTimeout> | undefined
  #recheck = false
  #moving = false

  constructor(run: SessionRun) {
    this.#run = run
  }

  project(page: StreamEntry, index: number): StreamEntry {
    return withMediaState(page, this.sources.state(mediaKeyOf(page, this.#run.contracts[index]!)))
  }

  /** The media key of the page at an index. */
  keyAt(index: number): string | undefined {
    const page = this.#run.active?.pages[index]
    return page && mediaKeyOf(page, this.#run.contracts[index]!)
  }

  /** While the pager moves, no player is given anything new to open but the selected one. */
  setMoving(moving: boolean): void {
    if (moving === this.#moving) return
    this.#moving = moving
    this.reconcileSoon()
  }

  /** All requests of one turn make one reconcile. With `recheck`, sources are made anew. */
  reconcileSoon({ recheck = false } = {}): void {
    if (this.#run.ended) return
    this.#recheck ||= recheck
    this.#timer ??= setTimeout(() => this.reconcile())
  }

  reconcile(): void {
    const run = this.#run
    const refresh = this.#recheck
    this.#cancelTimer()
    if (!run.active || !run.replica) return
    run.content.loadMissing()
    if (run.active.feedOpening || run.active.feedEmpty) {
      this.#preloader.dispose()
      this.sources.suspend()
      return
    }
    run.sideways.prepare('prepare')

    const { active, topology, inView, surroundings } = run
    const isFrugal = deviceEnvironment().connected === false || surroundings.memoryConstrained
    const size = isFrugal ? 0 : NEARBY_PAGES
    run.grants.schedule([active.viewIndex, ...topology.nearby(size)])

    const base = run.replica.mediaBaseUrl
    const { selectedKey, nearbyKeys, grants, scopedKeys } = this.#choose(active, { base, size })
    const adjacent = topology.adjacent().length
    const keys = selectedKey ? [selectedKey, ...nearbyKeys.slice(0, adjacent && adjacent + 1)] : []
    // Nothing competes with the first frame of what the learner is waiting for.
    const isPlaying = active.pages[active.viewIndex]?.firstFrameReady ?? false
    this.#preloader.update({ base, keys: nearbyKeys, grants, enabled: inView && isPlaying })
    if (inView && isPlaying && !isFrugal) run.grants.requestMissing()
    const eager = !this.#moving
    this.sources.update({ base, keys, grants, scopedKeys, enabled: inView, eager, refresh })
    run.update()
  }

  /** Forgets that the selected page's source failed. */
  retrySelected(): void {
    const run = this.#run
    const index = run.active?.viewIndex ?? -1
    const contract = run.contracts[index]
    if (!contract) return
    this.sources.forget(this.keyAt(index))
    run.grants.forgive(contract.clipId)
    run.patchPage(index, { playerReady: false, firstFrameReady: false })
    this.reconcileSoon()
  }

  stop(): void {
    this.#cancelTimer()
    this.#unsubscribe()
    this.#preloader.dispose()
    this.sources.dispose()
  }

  #cancelTimer(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    this.#recheck = false
  }

  /** The selected page's media, and that of the nearest pages whose grants can be used. */
  #choose({ pages, viewIndex }: ActiveSession, { base, size }: { base: string; size: number }) {
    const { contracts, topology } = this.#run
    const grants = new Map<string, PlaybackGrant>()
    const scopedKeys = new Set<string>()
    const selectedKey = pages[viewIndex]?.contentUnavailable ? undefined : this.keyAt(viewIndex)

    const take = (index: number): boolean => {
      const page = pages[index]!
      const key = this.keyAt(index)
      const grant = grantOfPage(page, contracts[index]!)
      if (!key || !grant || page.contentUnavailable || grants.has(key)) return false
      if (key === grant.view) scopedKeys.add(key)
      if (!playbackSourceFromGrant(base, page.material.mediaDigest ?? '', grant)) return false
      grants.set(key, grant)
      return true
    }
    if (selectedKey) take(viewIndex)
    const nearbyKeys = topology
      .nearby(selectedKey ? size : 0, (index) => this.keyAt(index) !== selectedKey && take(index))
      .flatMap((index) => this.keyAt(index) ?? [])
    return { selectedKey, nearbyKeys, grants, scopedKeys }
  }
}
