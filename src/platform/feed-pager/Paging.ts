import type { FeedPagerProps } from './contract'
import { directionOf, dragged } from './Track'
import type { Direction, DragRoom, Track } from './Track'

export type PagingProps = Omit<FeedPagerProps, 'children' | 'emptyPageIds'>

type Motion =
  /** `origin` is how many pages beside its page the track was when the finger took it. */
  { kind: 'drag'; origin: number; distance: number } | { kind: 'slide'; to: number }

/** A drag turns the page when it went this share of it, or ends as fast as this, in pixels a millisecond. */
const TURNING_SHARE = 0.25
const FLING_SPEED = 0.3
/** How long to wait for the owner's answer after a slide. It may take several renders. */
const ANSWER_WAIT_MS = 300
const FOOTER_SHOW_MS = 1400

/** Decides where the pager goes, and tells its owner. Distances are pixels towards the next page. */
export class Paging {
  readonly #track: Track
  #props!: PagingProps
  /** The page that it rests on, slides to or is dragged away from. Ahead of `selectedId` until the owner answers. */
  #pageId = ''
  #index = 0
  /** Selections that the owner was told of. When one comes back late, it is an answer and no wish of the owner's. */
  #reported: string[] = []
  #motion: Motion | undefined
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(track: Track) {
    this.#track = track
  }

  get isEnabled(): boolean {
    return this.#props.enabled
  }

  get isMoving(): boolean {
    return this.#motion !== undefined
  }

  update(props: PagingProps): void {
    const before: PagingProps | undefined = this.#props
    this.#props = props
    const { selectedId, pageIds, enabled, boundaryStatus } = props
    if (!before) return this.#goToSelected({ animated: false })

    const isAnswer = selectedId === this.#pageId || this.#reported.includes(selectedId)
    if (selectedId === this.#pageId) this.#reported = []
    const isOwnersMove = selectedId !== before.selectedId && !isAnswer
    if (!pageIds.includes(this.#pageId)) return this.#leaveLostPage(before)
    this.#followReordering()
    if (isOwnersMove) return this.#goToSelected({ animated: props.animateSelection })
    if (before.enabled && !enabled) return this.#goToSelected({ animated: true })
    const footerChanged =
      boundaryStatus !== before.boundaryStatus || pageIds.length !== before.pageIds.length
    if (footerChanged && !this.#motion) this.#leaveFooter()
  }

  /** Past the last page there is only the footer now, which says what the learner waits for. */
  #leaveLostPage({ pageIds }: PagingProps): void {
    const selected = pageIds.indexOf(this.#props.selectedId)
    const wasPast = selected >= 0 && selected < pageIds.indexOf(this.#pageId)
    this.#goToSelected({ animated: false })
    if (!wasPast) return
    this.#track.jump(this.#index + this.#footerShare())
    this.#leaveFooter()
  }

  close(): void {
    clearTimeout(this.#timer)
    this.#track.jump(this.#index)
    this.#setMotion(undefined)
  }

  /** False: the pager doesn't follow this drag. */
  beginDrag(direction: Direction): boolean {
    if (!this.#takesMove(direction)) return false
    const origin = this.#track.position()
    this.#track.jump(origin)
    clearTimeout(this.#timer)
    this.#setMotion({ kind: 'drag', origin: origin - this.#index, distance: 0 })
    return true
  }

  /** While a drag is followed. It changes when pages come or go. */
  get dragRoom(): DragRoom | undefined {
    if (this.#motion?.kind !== 'drag') return undefined
    const { origin } = this.#motion
    // A drag can begin in the middle of a slide or on the footer. Up to that point it isn't
    // stretched.
    const freeTowards = (to: Direction) => (this.#neighbour(to) ? 1 : Math.max(0, origin * to))
    return { index: this.#index, origin, back: freeTowards(-1), ahead: freeTowards(1) }
  }

  drag(distance: number): void {
    if (this.#motion?.kind !== 'drag') return
    this.#motion.distance = distance
    this.#track.jump(dragged(distance / this.#track.length(), this.dragRoom!))
  }

  endDrag(speed: number): void {
    if (this.#motion?.kind !== 'drag') return
    const { distance } = this.#motion
    const direction = directionOf(distance)
    const isFling = Math.abs(speed) >= FLING_SPEED
    const turns = isFling
      ? directionOf(speed) === direction
      : Math.abs(distance) >= TURNING_SHARE * this.#track.length()
    if (turns) this.#turn(direction)
    else this.#slideTo(this.#index)
  }

  cancelDrag(): void {
    if (this.#motion?.kind === 'drag') this.#slideTo(this.#index)
  }

  /** One page on, for a key or a wheel. */
  step(direction: Direction): void {
    if (this.#motion?.kind !== 'drag' && this.#takesMove(direction)) this.#turn(direction)
  }

  #takesMove(direction: Direction): boolean {
    const { enabled, pageIds, onEndReached } = this.#props
    // A single page has nowhere to go and is switched off. Its owner may still have more for it.
    if (!enabled && pageIds.length === 1 && direction > 0) onEndReached()
    return enabled
  }

  #turn(direction: Direction): void {
    const { pageIds, forwardSwipeEnabled, onForwardSwipeAttempt, onEndReached } = this.#props
    const isOnFooter = this.#track.position() > this.#index && this.#footerShare() > 0
    const next = isOnFooter ? undefined : this.#neighbour(direction)
    if (next !== undefined) return this.#select(next)
    if (direction > 0 && forwardSwipeEnabled === false) {
      this.#slideTo(this.#index)
      onForwardSwipeAttempt?.({ id: this.#pageId })
    } else if (direction > 0 && this.#index === pageIds.length - 1) {
      this.#slideTo(this.#index + this.#footerShare())
      onEndReached()
    } else this.#slideTo(this.#index)
  }

  #neighbour(direction: Direction): string | undefined {
    const { pageIds, renderedPageIds, forwardSwipeEnabled } = this.#props
    if (direction > 0 && forwardSwipeEnabled === false) return undefined
    const id = pageIds[this.#index + direction]
    return id !== undefined && renderedPageIds.includes(id) ? id : undefined
  }

  /** Reported as the slide begins: the owner draws meanwhile, and the clip runs when it arrives. */
  #select(id: string): void {
    const { pageIds, onPageSelected, onEndReached } = this.#props
    this.#pageId = id
    this.#index = pageIds.indexOf(id)
    this.#reported.push(id)
    this.#slideTo(this.#index)
    onPageSelected({ id })
    if (id === pageIds.at(-1)) onEndReached()
  }

  #slideTo(to: number): void {
    clearTimeout(this.#timer)
    this.#setMotion({ kind: 'slide', to })
    this.#track.slide(to, () => {
      this.#setMotion(undefined)
      this.#rest()
    })
  }

  #rest(): void {
    const isAnswered = () => this.#pageId === this.#props.selectedId
    if (isAnswered()) return this.#leaveFooter()
    this.#timer = setTimeout(() => {
      if (isAnswered()) this.#leaveFooter()
      else this.#goToSelected({ animated: true })
    }, ANSWER_WAIT_MS)
  }

  /**
   * For the page that the learner has asked for, if it has come. A footer stays in view while it waits
   * for that page, and with an error, so that its action can be pressed.
   */
  #leaveFooter(): void {
    if (this.#track.position() <= this.#index) return
    clearTimeout(this.#timer)
    const next = this.#neighbour(1)
    if (next !== undefined) return this.#select(next)
    const isSaying = this.#footerShare() > 0
    if (isSaying && this.#props.boundaryStatus !== 'empty') {
      return this.#track.jump(this.#index + this.#footerShare())
    }
    this.#timer = setTimeout(() => this.#slideTo(this.#index), isSaying ? FOOTER_SHOW_MS : 0)
  }

  #footerShare(): number {
    const { boundaryStatus, pageIds } = this.#props
    const isLast = this.#index === pageIds.length - 1
    return isLast && boundaryStatus !== 'idle' ? this.#track.footerShare() : 0
  }

  #goToSelected({ animated }: { animated: boolean }): void {
    const { pageIds, selectedId } = this.#props
    this.#pageId = selectedId
    this.#reported = []
    this.#index = Math.max(0, pageIds.indexOf(selectedId))
    const distance = this.#index - this.#track.position()
    if (animated && distance !== 0) {
      // From further away it would slide over pages that aren't there.
      if (Math.abs(distance) > 1) this.#track.jump(this.#index - directionOf(distance))
      return this.#slideTo(this.#index)
    }
    clearTimeout(this.#timer)
    this.#track.jump(this.#index)
    this.#setMotion(undefined)
  }

  /** Pages came or went: what the learner sees stays where it is. */
  #followReordering(): void {
    const shift = this.#props.pageIds.indexOf(this.#pageId) - this.#index
    if (shift === 0) return
    this.#index += shift
    this.#track.jump(this.#track.position() + shift)
    if (this.#motion?.kind === 'slide') this.#slideTo(this.#motion.to + shift)
  }

  #setMotion(motion: Motion | undefined): void {
    const wasMoving = this.isMoving
    this.#motion = motion
    if (wasMoving !== this.isMoving) this.#props.onMotion({ moving: this.isMoving })
  }
}
