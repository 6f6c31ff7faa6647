import { dragEnd } from '@/platform/drag-end/index.web'
import { directionOf } from '../Track'
import { keepsDrags, scrollsInside } from './pagerInput'
import type { PagerInput } from './pagerInput'

type Point = { clientX: number; clientY: number }
type Sample = { distance: number; time: number }

/** Less than this is a press. */
const SLOP = 10
/** The speed of a fling is that of its last moments. */
const SPEED_SPAN_MS = 100

/** Touch events, not pointer events: those end as soon as a finger lies on anything that could scroll. */
export function listenToDrags(input: PagerInput): void {
  const { frame, signal } = input
  frame.addEventListener('touchstart', (event) => followTouch(input, event), {
    signal,
    passive: true,
  })
  frame.addEventListener('mousedown', (event) => followMouse(input, event), { signal })
  frame.addEventListener('dragstart', (event) => event.preventDefault(), { signal })
}

function followTouch(input: PagerInput, start: TouchEvent): void {
  const [first] = start.touches
  if (!first || start.touches.length > 1 || !(start.target instanceof Element)) return
  const drag = startDrag(input, start, first)
  const own = (event: TouchEvent) =>
    [...event.changedTouches].find(({ identifier }) => identifier === first.identifier)
  // A touch stays with its element, also when that is taken off the page under the finger.
  const on = (name: string, listener: (event: TouchEvent, touch: Touch) => void) =>
    start.target?.addEventListener(
      name,
      (event) => {
        const touch = event instanceof TouchEvent && own(event)
        if (touch) listener(event, touch)
      },
      { signal: drag.signal, passive: false },
    )
  on('touchmove', (event, touch) => {
    if (drag.move(event, touch) && event.cancelable) event.preventDefault()
  })
  on('touchend', drag.end)
  on('touchcancel', drag.cancel)
}

function followMouse(input: PagerInput, start: MouseEvent): void {
  if (start.button !== 0) return
  const drag = startDrag(input, start, start)
  const options = { signal: drag.signal, capture: true }
  window.addEventListener('mousemove', (event) => drag.move(event, event), options)
  const end = (event: MouseEvent) => drag.end(event) && dragEnd.swallowClick()
  window.addEventListener('mouseup', end, options)
  // A button that was disabled on the way sends no "mouseup". A tap sends its "pointerup" too early.
  window.addEventListener('pointerup', end, options)
  window.addEventListener('blur', drag.cancel, { signal: drag.signal })
}

/** The pagers of both axes see the same moves. The one whose axis leads takes the drag. */
function startDrag(input: PagerInput, start: Event, { clientX, clientY }: Point) {
  const { axis, paging, frame } = input
  const over = new AbortController()
  let origin: number | undefined
  let samples: Sample[] = [{ distance: 0, time: start.timeStamp }]

  const claim = (x: number, y: number): boolean => {
    const along = axis === 'x' ? x : y
    const direction = directionOf(along)
    const leading = Math.abs(x) > Math.abs(y) ? 'x' : 'y'
    if (leading !== axis || scrollsInside(input, start.target, direction)) return false
    if (keepsDrags(input, start.target) || !paging.beginDrag(direction)) return false
    origin = direction * Math.min(Math.abs(along), SLOP - 1)
    dragEnd.releasePress(frame)
    return true
  }

  return {
    signal: AbortSignal.any([input.signal, over.signal]),
    /** Tells whether the pager follows. */
    move({ timeStamp: time }: Event, point: Point): boolean {
      const [x, y] = [clientX - point.clientX, clientY - point.clientY]
      if (origin === undefined && Math.hypot(x, y) >= SLOP && !claim(x, y)) over.abort()
      if (origin === undefined) return false
      const distance = axis === 'x' ? x : y
      const recent = samples.filter((sample) => time - sample.time <= SPEED_SPAN_MS)
      samples = [...(recent.length > 0 ? recent : samples.slice(-1)), { distance, time }]
      paging.drag(distance - origin)
      return true
    },
    /** Tells whether the pager had followed. */
    end({ timeStamp }: Event): boolean {
      over.abort()
      if (origin !== undefined) paging.endDrag(speedAt(timeStamp, samples))
      return origin !== undefined
    },
    cancel(): void {
      over.abort()
      if (origin !== undefined) paging.cancelDrag()
    },
  }
}

function speedAt(time: number, samples: readonly Sample[]): number {
  const [first, last] = [samples[0]!, samples.at(-1)!]
  const hasRested = time - last.time > SPEED_SPAN_MS
  return hasRested ? 0 : (last.distance - first.distance) / Math.max(1, last.time - first.time)
}
