/** Less than this is a press. */
const SLOP = 10

/**
 * Chromium takes every flick for a scroll that goes on by itself, and the next tap for the one that
 * stops it: no control hears of that. It does so where `touch-action` lets nothing scroll, too, unless
 * the page has prevented the moves. See https://github.com/pmndrs/use-gesture/issues/218
 * Seen in version 156. Once `e2e/showcase.test.ts` passes every time without this, it can go.
 */
export function keepNextTap(start: TouchEvent): void {
  const [first] = start.touches
  const { target } = start
  if (!first || start.touches.length > 1 || !(target instanceof Element)) return
  const limits = touchActionsAt(target).filter((action) => !/auto|manipulation/.test(action))
  if (limits.length === 0) return // a listener would hold up the scrolling

  const touch = new AbortController()
  let isKept = false
  const move = (event: TouchEvent) => {
    const [{ clientX, clientY } = first] = event.touches
    const [x, y] = [clientX - first.clientX, clientY - first.clientY]
    if (!isKept && Math.hypot(x, y) < SLOP) return
    isKept ||= !limits.every((action) => allows(action, x, y))
    if (!isKept) touch.abort()
    else if (event.cancelable) event.preventDefault()
  }
  const end = () => touch.abort()
  const { signal } = touch
  // A touch stays with its element, also when that is taken off the page under the finger.
  const element = target as HTMLElement
  element.addEventListener('touchmove', move, { signal, passive: false })
  element.addEventListener('touchend', end, { signal })
  element.addEventListener('touchcancel', end, { signal })
}

/** Those that count for scrolling: up to what would scroll. */
function touchActionsAt(element: Element | null): string[] {
  if (!element) return []
  const { touchAction, overflowX, overflowY } = getComputedStyle(element)
  const scrolls = /auto|scroll/.test(overflowX + overflowY)
  return [touchAction, ...(scrolls ? [] : touchActionsAt(element.parentElement))]
}

/** Whether the browser may scroll with a finger that moves this way. The page goes the other way. */
function allows(touchAction: string, x: number, y: number): boolean {
  const isSideways = Math.abs(x) > Math.abs(y)
  const way = isSideways ? (x > 0 ? 'pan-left' : 'pan-right') : y > 0 ? 'pan-up' : 'pan-down'
  return touchAction.includes(isSideways ? 'pan-x' : 'pan-y') || touchAction.includes(way)
}
