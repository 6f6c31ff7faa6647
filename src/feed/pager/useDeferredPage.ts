import { useDeferredValue } from 'react'

/**
 * The props to draw a page with, or none yet. The pages beside the selected one are drawn when there
 * is time: a drag, and the start of the clip that it brings, never wait for them. One that has just
 * been left must fall silent at once.
 */
export function useDeferredPage<Props extends { active?: boolean }>(props: Props): Props | null {
  const later = useDeferredValue(props, isActive(props) ? props : null)
  return isActive(props) || (later && isActive(later)) ? props : later
}

const isActive = ({ active = true }: { active?: boolean }) => active
