import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathCompletionSequence } from './usePathCompletionSequence'
import type { PathUnit } from './usePathUnits'

/** What the scroller asks of the list. */
export type ScrolledList = {
  scrollToRow(row: {
    sectionIndex: number
    itemIndex: number
    viewPosition: number
    animated: boolean
  }): void
  jumpTo(offset: number): void
}

export type PathScrollInputs = {
  /** Names the shown level. */
  stage: string
  units: readonly Pick<PathUnit, 'nodes' | 'track'>[]
  focusNodeId: string | null
  sequence: PathCompletionSequence | null
  /** The learner sees the path. */
  live: boolean
  reducedMotion: boolean
  /** The list rests, with the sequence's next node in view. */
  onArrived(): void
}

/** How far down the list a node is brought. */
const VIEW_POSITION = 0.28
const RETRY_MS = 100

/** Makes the scrolls that the list does by itself, and knows what is in view. */
export class PathScroller {
  readonly #store = createSnapshotStore({
    viewableNodeIds: new Set<string>() as ReadonlySet<string>,
    /** By the learner's hand. */
    scrolling: false,
  })
  readonly subscribe = this.#store.subscribe
  readonly getSnapshot = this.#store.getSnapshot

  #inputs: PathScrollInputs
  #list: ScrolledList | null = null
  /** Both are 0 until they are measured, and in a browser also while the tab is hidden. */
  #heights = { list: 0, content: 0 }
  #pendingTarget: string | null = null
  /** Where the list last went by itself, and whether the learner has dragged it since. */
  #memory = { stage: '', target: null as string | null, browsing: false }
  #retryTimer?: ReturnType<typeof setTimeout>
  #quietTimer?: ReturnType<typeof setTimeout>

  constructor(inputs: PathScrollInputs) {
    this.#inputs = inputs
  }

  follow(inputs: PathScrollInputs): void {
    this.#inputs = inputs
    if (!inputs.live) clearTimeout(this.#quietTimer)
  }

  /** Each level has a list of its own, which begins at the top. Returns what lets go of it. */
  attach(list: ScrolledList): () => void {
    this.#list = list
    return () => {
      this.#list = null
      this.#heights = { list: 0, content: 0 }
      this.#memory = { stage: '', target: null, browsing: false }
      this.#dropPendingWork()
      this.#store.update({ viewableNodeIds: new Set(), scrolling: false })
    }
  }

  /** Goes to the learner's node, unless it was there already or they are looking at something else. */
  showCurrentNode(): void {
    const { stage, focusNodeId } = this.#inputs
    const { target, browsing } = this.#memory
    if (stage === this.#memory.stage && (browsing || target === focusNodeId)) return
    this.#rememberFocus()
    this.#goTo(focusNodeId)
  }

  /** Brings into view what the celebration needs next. Afterwards the list stays where it is. */
  showSequence({ phase, completed, next }: PathCompletionSequence): void {
    this.#rememberFocus()
    if (phase === 'locate') this.#goTo(completed)
    if (phase === 'move') this.#goTo(next)
  }

  measured(heights: { list?: number; content?: number }): void {
    this.#heights = { ...this.#heights, ...heights }
    this.#scrollToPendingTarget()
  }

  /** The rows before the target were never drawn: goes near it, so that they are, and tries again. */
  readonly approach = (miss: { index: number; averageItemLength: number }): void => {
    const { sequence, focusNodeId } = this.#inputs
    if (this.#memory.browsing) return
    this.#pendingTarget =
      (sequence?.phase === 'locate' ? sequence.completed : sequence?.next) ?? focusNodeId
    this.#list?.jumpTo(miss.index * miss.averageItemLength)
    clearTimeout(this.#retryTimer)
    this.#retryTimer = setTimeout(() => this.#scrollToPendingTarget(), RETRY_MS)
  }

  readonly setViewable = (nodeIds: readonly string[]): void => {
    this.#store.update({ viewableNodeIds: new Set(nodeIds) })
    this.scrollActivity()
  }

  /** The learner takes over. A list without a size has yet to go to their node, and still does. */
  beginDrag(): void {
    if (this.#hasSize) {
      this.#memory = { ...this.#memory, browsing: true }
      this.#dropPendingWork()
    }
    this.setScrolling(true)
  }

  setScrolling(scrolling: boolean): void {
    this.#store.update({ scrolling })
  }

  /** On the way to the next node, the list has arrived once nothing has moved for a moment. */
  readonly scrollActivity = (): void => {
    clearTimeout(this.#quietTimer)
    if (!this.#inputs.live || this.#inputs.sequence?.phase !== 'move') return
    this.#quietTimer = setTimeout(this.checkArrival, COURSE_PATH_LAYOUT.completion.scrollQuietMs)
  }

  readonly checkArrival = (): void => {
    clearTimeout(this.#quietTimer)
    const { sequence, onArrived } = this.#inputs
    const next = sequence?.phase === 'move' ? sequence.next : null
    if (next && this.getSnapshot().viewableNodeIds.has(next)) onArrived()
  }

  get #hasSize(): boolean {
    return this.#heights.list > 0 && this.#heights.content > 0
  }

  #rememberFocus(): void {
    this.#memory = { stage: this.#inputs.stage, target: this.#inputs.focusNodeId, browsing: false }
  }

  #goTo(nodeId: string | null): void {
    clearTimeout(this.#retryTimer)
    this.#pendingTarget = nodeId
    this.#scrollToPendingTarget()
  }

  #scrollToPendingTarget(): void {
    const { units, sequence, reducedMotion } = this.#inputs
    const isTarget = ({ id }: { id: string }) => id === this.#pendingTarget
    const sectionIndex = units.findIndex(({ nodes }) => nodes.some(isTarget))
    const unit = units[sectionIndex]
    const { list, content } = this.#heights
    if (!unit || !this.#hasSize) return
    const row = unit.nodes.findIndex(isTarget)
    // A list that is still drawing its rows ends too early for the scroll to get all the way.
    const needed = Math.min(unit.track.rows[row]!.top + list, units.at(-1)!.track.bottom)
    if (content >= needed) this.#pendingTarget = null
    this.#list?.scrollToRow({
      sectionIndex,
      itemIndex: row + 1, // the heading is the unit's first item
      viewPosition: VIEW_POSITION,
      animated: sequence?.phase === 'move' && !reducedMotion,
    })
    this.scrollActivity()
  }

  #dropPendingWork(): void {
    this.#pendingTarget = null
    clearTimeout(this.#retryTimer)
    clearTimeout(this.#quietTimer)
  }
}
