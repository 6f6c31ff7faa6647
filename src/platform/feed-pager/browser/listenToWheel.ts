import { directionOf } from '../Track'
import { scrollsInside } from './pagerInput'
import type { PagerInput } from './pagerInput'
import { createWheelGestures } from './wheelGestures'
import type { WheelStep } from './wheelGestures'

const LINE_PIXELS = 40

// One for all pagers: in the course of a fling, another one slides under the pointer.
const stepOf = createWheelGestures()
const steps = new WeakMap<WheelEvent, WheelStep | undefined>()

export function listenToWheel(input: PagerInput): void {
  const { frame, axis, paging, signal } = input
  const onWheel = (event: WheelEvent) => {
    if (event.ctrlKey) return // a pinch
    const step = readOnce(event)
    const [along, across] =
      axis === 'x' ? [event.deltaX, event.deltaY] : [event.deltaY, event.deltaX]
    if (Math.abs(along) < Math.abs(across) && step?.axis !== axis) return
    if (scrollsInside(input, event.target, directionOf(along))) return
    event.preventDefault() // sideways, the browser would go back in its history
    if (step?.axis === axis) paging.step(step.direction)
  }
  frame.addEventListener('wheel', onWheel, { signal, passive: false })
}

function readOnce(event: WheelEvent): WheelStep | undefined {
  if (!steps.has(event)) {
    const unit = event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? 1 : LINE_PIXELS
    steps.set(
      event,
      stepOf({ x: event.deltaX * unit, y: event.deltaY * unit, time: event.timeStamp }),
    )
  }
  return steps.get(event)
}
