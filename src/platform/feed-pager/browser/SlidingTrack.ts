import { SLIDE_CURVE, slideMs } from '../Track'
import type { Axis, Track } from '../Track'

const EASE_OUT = `cubic-bezier(${SLIDE_CURVE.join()})`

/** Slides are run by the browser's compositor: they stay smooth while the script is busy. */
export class SlidingTrack implements Track {
  readonly #element: HTMLElement
  readonly #axis: Axis
  #position = 0
  #slide: { animation: Animation; from: number } | undefined

  constructor(element: HTMLElement, axis: Axis) {
    this.#element = element
    this.#axis = axis
  }

  length(): number {
    return this.#lengthOf(this.#element) || 1
  }

  footerShare(): number {
    const band = this.#element.querySelector(':scope > [data-footer] > * > *')
    return band ? this.#lengthOf(band) / this.length() : 0
  }

  position(): number {
    if (!this.#slide) return this.#position
    const { animation, from } = this.#slide
    const progress = animation.effect?.getComputedTiming().progress ?? 1
    return from + (this.#position - from) * progress
  }

  jump(position: number): void {
    this.#slide?.animation.cancel()
    this.#slide = undefined
    this.#position = position
    this.#element.style.transform = this.#transform(position)
  }

  slide(position: number, onArrive: () => void): void {
    const from = this.position()
    this.jump(position)
    const duration = matchMedia('(prefers-reduced-motion: reduce)').matches
      ? 0
      : slideMs(position - from)
    const transform = [this.#transform(from), this.#transform(position)]
    const animation = this.#element.animate({ transform }, { duration, easing: EASE_OUT })
    this.#slide = { animation, from }
    animation.onfinish = () => {
      if (this.#slide?.animation !== animation) return
      this.#slide = undefined
      onArrive()
    }
  }

  #transform(position: number): string {
    return `translate${this.#axis.toUpperCase()}(${-position * 100}%)`
  }

  #lengthOf(element: Element): number {
    // As drawn, like the ways of a finger: a low window has the feed made smaller.
    const { width, height } = element.getBoundingClientRect()
    return this.#axis === 'x' ? width : height
  }
}
