import type { Axis, Direction } from '../Track'
import type { PagerInput } from './pagerInput'

const KEYS: Record<Axis, Record<string, Direction | undefined>> = {
  x: { ArrowRight: 1, ArrowLeft: -1 },
  y: { ArrowDown: 1, ArrowUp: -1, PageDown: 1, PageUp: -1 },
}
const USES_ARROWS = 'input, textarea, select, [contenteditable], [role="slider"], [role="radio"]'

/** The keys go to the pager that the learner sees, wherever the focus is. */
export function listenToKeys(
  { frame, axis, paging, signal }: PagerInput,
  onMove: () => void,
): void {
  const onKey = (event: KeyboardEvent) => {
    const direction = KEYS[axis][event.key]
    if (!direction || event.defaultPrevented) return
    if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return
    if (event.target instanceof Element && event.target.closest(USES_ARROWS)) return
    if (!isInFront(frame)) return
    if (paging.isEnabled) event.preventDefault()
    if (event.repeat && paging.isMoving) return
    onMove()
    paging.step(direction)
  }
  document.addEventListener('keydown', onKey, { signal })
}

function isInFront(frame: HTMLElement): boolean {
  const { left, top, width, height } = frame.getBoundingClientRect()
  return width > 0 && frame.contains(document.elementFromPoint(left + width / 2, top + height / 2))
}
