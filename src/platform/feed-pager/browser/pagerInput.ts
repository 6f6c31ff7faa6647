import type { Paging } from './Paging'

export type Axis = 'x' | 'y'
/** 1 is towards the next page. */
export type Direction = 1 | -1

/** What a kind of input needs to move a pager. It listens until `signal` aborts. */
export type PagerInput = { frame: HTMLElement; axis: Axis; paging: Paging; signal: AbortSignal }

export const directionOf = (distance: number): Direction => (distance > 0 ? 1 : -1)

/** Whether something between the target and the pager can scroll that way. It then comes first. */
export function scrollsInside(
  { frame, axis }: PagerInput,
  target: EventTarget | null,
  direction: Direction,
): boolean {
  let element = target instanceof Element ? target : null
  while (element && element !== frame) {
    if (canScroll(element, axis, direction)) return true
    element = element.parentElement
  }
  return false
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
