import { useEffect, useMemo, type RefObject } from 'react'
import { scrollGestures } from '@/platform/scroll-gestures'
import type { Scroller, ScrollGestureListeners } from '@/platform/scroll-gestures/contract'
import { useStableActions } from './useStableActions'

/**
 * Tells when the learner drags and flings a scroller. It has to be mounted for as long as the
 * caller is, and takes the props that are returned.
 */
export function useScrollGestures(
  scroller: RefObject<Scroller | null>,
  listeners: ScrollGestureListeners,
) {
  const stable = useStableActions(listeners)
  useEffect(() => {
    if (scroller.current) return scrollGestures.watch(scroller.current, stable)
  }, [scroller, stable])
  return useMemo(() => scrollGestures.scrollerProps(stable), [stable])
}
