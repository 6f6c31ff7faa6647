import { useState } from 'react'
import { useCueFeedback } from './useCueFeedback'

/**
 * Counts the swipes past the last page of a batch, for its bounce. On phones the page itself hears of
 * none: the pager takes the finger.
 */
export function useRefusedSwipes(isOnLastPage: boolean, visible: boolean) {
  const [count, setCount] = useState(0)
  if (!isOnLastPage && count > 0) setCount(0) // the page bounces as it comes if there is a count
  const playCue = useCueFeedback(visible)
  return {
    count,
    pager: {
      forwardSwipeEnabled: !isOnLastPage,
      onForwardSwipeAttempt() {
        setCount((before) => before + 1)
        playCue({ sound: 'choice', haptic: 'reject' })
      },
    },
  }
}
