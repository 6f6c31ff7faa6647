import { dragEnd } from '@/platform/drag-end/index.web'
import { speedAt, withSample } from '../dragSpeed'
import type { DragSample } from '../dragSpeed'
import { directionOf } from '../Track'
import { keepsDrags, scrollsInside } from './pagerInput'
import type { PagerInput } from './pagerInput'

type Point = { clientX: number; clientY: number }

/** Less than this is a press. */
const SLOP = 10

/** Touch events, not pointer events: those end as soon as a finger lies on anything that could scroll. */
export function listenToDrags(input: PagerInput): void {
  const { frame, signal } = input
  frame.addEventListener('touchstart', (event) => followTouch(input, event), {
    signal,
    passive: true,
  })
  frame.addEventListener('pointerdown', (event) => followDisabledTouch(input, event), { signal })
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
  // In Firefox they end if the element is disabled on the way.
  const { target } = start
  followPointer(target, drag, () => isDisabled(target))
}

const isDisabled = (target: Element) => target.matches(':disabled, :disabled *')

/** Firefox sends no touches to a disabled button, but it does tell of their pointers. */
function followDisabledTouch(input: PagerInput, start: PointerEvent): void {
  const { target, pointerType, isPrimary } = start
  if (pointerType !== 'touch' || !isPrimary) return
  if (!(target instanceof Element) || !isDisabled(target)) return
  const touched = new AbortController()
  const signal = AbortSignal.any([input.signal, touched.signal])
  followPointer(target, startDrag({ ...input, signal }, start, start))
  // Other browsers send the touch in the same task, and then that one is followed.
  input.frame.addEventListener('touchstart', () => touched.abort(), {
    signal: AbortSignal.timeout(0),
    passive: true,
  })
}

function followPointer(target: Element, drag: Drag, counts = () => true): void {
  const on = (name: string, listener: (event: PointerEvent) => void) =>
    target.addEventListener(
      name,
      (event) => event instanceof PointerEvent && counts() && listener(event),
      { signal: drag.signal },
    )
  on('pointermove', (event) => drag.move(event, event))
  // Other browsers tell of the lifted touch next, in the same task. If the page changed before that,
  // nobody else would hear of it.
  on('pointerup', (event) => setTimeout(() => drag.signal.aborted || drag.end(event)))
  on('pointercancel', drag.cancel)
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

type Drag = ReturnType<typeof startDrag>

/** The pagers of both axes see the same moves. The one whose axis leads takes the drag. */
function startDrag(input: PagerInput, start: Event, { clientX, clientY }: Point) {
  const { axis, paging, frame } = input
  const over = new AbortController()
  let origin: number | undefined
  let samples: DragSample[] = [{ distance: 0, time: start.timeStamp }]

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
      samples = withSample(samples, { distance, time })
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
