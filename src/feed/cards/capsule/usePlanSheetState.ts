/*
 * Decides whether the plan sheet is open, and tells the host when that changes. The state holds
 * the resetKey under which the sheet was opened, not a boolean, and the host can ask for an
 * opening by raising a number.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { FeedTaskCapsuleProps } from '../FeedTaskCapsule'

const FORCED_OPENING_MS = 100

export function usePlanSheetState(props: FeedTaskCapsuleProps) {
  const { visible = true, resetKey = 0, forceOpenNonce = 0, onOverlayVisibilityChange } = props
  const [openedUnder, setOpenedUnder] = useState<number | null>(null)
  // A new resetKey closes the sheet in the same render, with no effect to wait for.
  const isOpen = visible && openedUnder === resetKey

  const honoured = useRef(0)
  useEffect(() => {
    // Back at 0 the host may count from 1 again.
    if (forceOpenNonce === 0) honoured.current = 0
    if (!visible || forceOpenNonce <= honoured.current) return
    honoured.current = forceOpenNonce
    const timer = setTimeout(() => setOpenedUnder(resetKey), FORCED_OPENING_MS)
    return () => clearTimeout(timer)
  }, [forceOpenNonce, visible, resetKey])

  // Also when the page goes away under the open sheet: the host would keep its pager locked.
  const report = useEffectEvent((open: boolean) => onOverlayVisibilityChange?.(open))
  useEffect(() => {
    if (!isOpen) return
    report(true)
    return () => report(false)
  }, [isOpen])

  return { isOpen, setOpen: (open: boolean) => setOpenedUnder(open ? resetKey : null) }
}
