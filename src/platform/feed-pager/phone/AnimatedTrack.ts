import { Easing, withTiming } from 'react-native-reanimated'
import type { SharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { SLIDE_CURVE, slideMs } from '../Track'
import type { Track } from '../Track'

type Measures = Pick<Track, 'length' | 'footerShare'>

const EASE_OUT = Easing.bezier(...SLIDE_CURVE)

/** A position that views follow without being drawn anew. Its slides don't wait for the script. */
export class AnimatedTrack implements Track {
  readonly length: Track['length']
  readonly footerShare: Track['footerShare']
  readonly #shared: SharedValue<number>
  /** What was set last. It takes until the end of the running task to reach the shared value. */
  #position: number
  #endSlide: ((isFinished: boolean) => void) | undefined

  constructor(shared: SharedValue<number>, { length, footerShare }: Measures) {
    this.#shared = shared
    this.#position = shared.get()
    this.length = length
    this.footerShare = footerShare
  }

  position(): number {
    return this.#endSlide ? this.#shared.get() : this.#position
  }

  jump(position: number): void {
    this.#endSlide = undefined
    this.#position = position
    this.#shared.set(position)
  }

  slide(position: number, onArrive: () => void): void {
    const duration = slideMs(position - this.position())
    const endSlide = (isFinished: boolean) => {
      if (this.#endSlide !== endSlide) return
      // A finger has stopped it, and the pager doesn't follow that finger.
      if (!isFinished) return this.slide(position, onArrive)
      this.#endSlide = undefined
      onArrive()
    }
    this.#endSlide = endSlide
    this.#position = position
    this.#shared.set(
      withTiming(position, { duration, easing: EASE_OUT }, (isFinished) => {
        'worklet'
        scheduleOnRN(endSlide, isFinished === true)
      }),
    )
  }
}
