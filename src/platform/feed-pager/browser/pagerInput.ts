import type { Paging } from '../Paging'
import type { Axis, Direction } from '../Track'

/** What a kind of input needs to move a pager. It listens until `signal` aborts. */
export type PagerInput = { frame: HTMLElement; axis: Axis; paging: Paging; signal: AbortSignal }

/** Whether something between the target and the pager can scroll that way. It then comes first. */
export const scrollsInside = (
  { frame, axis }: PagerInput,
  target: EventTarget | null,
  direction: Direction,
): boolean => upTo(frame, target).some((element) => canScroll(element, axis, direction))

/** A control that is dragged itself tells the browser not to pan under it. That holds for us too. */
export const keepsDrags = ({ frame }: PagerInput, target: EventTarget | null): boolean =>
  upTo(frame, target).some((element) => getComputedStyle(element).touchAction === 'none')

function upTo(frame: HTMLElement, target: EventTarget | null): Element[] {
  if (!(target instanceof Element) || target === frame) return []
  return [target, ...upTo(frame, target.parentElement)]
}

function canScroll(element: Element, axis: Axis, direction: Direction): boolean {
  const style = getComputedStyle(element)
  const [overflow, offset, range] =
    axis === 'x'
      ? [style.overflowX, element.scrollLeft, element.scrollWidth - element.clientWidth]
      : [style.overflowY, element.scrollTop, element.scrollHeight - element.clientHeight]
  const room = direction > 0 ? range - offset : offset
  return (overflow === 'auto' || overflow === 'scroll') && room > 1
}
