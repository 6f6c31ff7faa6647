import type { ScrollGestureListeners, ScrollGestures } from './contract'

/** Scrolling that hasn't come this long after a wheel, a key or a lifted finger won't come. */
const QUIET_MS = 200
const SCROLL_KEY = /^(Arrow|Page|Home|End)/

// A browser tells only that something has scrolled. The input before it tells whether the learner did.
export const scrollGestures: ScrollGestures = {
  scrollerProps: () => ({}),
  watch(scroller, listeners) {
    const element = scroller.getScrollableNode() as HTMLElement
    const gesture = followGesture(listeners, { tellsEnd: 'onscrollend' in element })
    const watching = new AbortController()
    const options = { passive: true, signal: watching.signal }
    const lift = ({ touches }: TouchEvent) => touches.length === 0 && gesture.lift()
    element.addEventListener('touchstart', gesture.touch, options)
    element.addEventListener('touchend', lift, options)
    element.addEventListener('touchcancel', lift, options)
    element.addEventListener('wheel', gesture.push, options)
    element.addEventListener(
      'keydown',
      ({ key }) => SCROLL_KEY.test(key) && gesture.push(),
      options,
    )
    element.addEventListener('scroll', gesture.scroll, options)
    element.addEventListener('scrollend', gesture.rest, options)
    return () => {
      watching.abort()
      gesture.stop()
    }
  },
}

/** A wheel and a key count as a drag that is over at once, and the fling after it. */
function followGesture(listeners: ScrollGestureListeners, { tellsEnd }: { tellsEnd: boolean }) {
  let phase: 'still' | 'touched' | 'pushed' | 'dragging' | 'released' | 'flinging' = 'still'
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)

  function rest(): void {
    if (phase === 'touched' || phase === 'dragging') return
    const ended = phase
    phase = 'still'
    stop()
    if (ended === 'released') listeners.onDragEnd?.({ flings: false })
    if (ended === 'flinging') listeners.onFlingEnd?.()
  }

  function awaitQuiet(next: typeof phase): void {
    phase = next
    stop()
    timer = setTimeout(rest, QUIET_MS)
  }

  return {
    rest,
    stop,
    touch(): void {
      rest()
      if (phase === 'still') phase = 'touched'
    },
    lift(): void {
      if (phase === 'dragging') awaitQuiet('released')
      else if (phase === 'touched') phase = 'still'
    },
    push(): void {
      if (phase === 'still' || phase === 'pushed') awaitQuiet('pushed')
    },
    scroll(): void {
      if (phase === 'touched' || phase === 'pushed') {
        phase = phase === 'touched' ? 'dragging' : 'released'
        listeners.onDragBegin?.()
      }
      if (phase === 'released') {
        phase = 'flinging'
        listeners.onDragEnd?.({ flings: true })
        listeners.onFlingBegin?.()
      }
      if (phase !== 'flinging') return
      if (tellsEnd) stop()
      else awaitQuiet('flinging')
    },
  }
}
