import { useEffect, useRef } from 'react'
import type { ScreenFocus as PlatformScreenFocus } from './contract'

export const ScreenFocus: PlatformScreenFocus = ({ inFront, children }) => {
  const lastFocused = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!inFront) return
    // A screen that was just uncovered takes the focus only once it is displayed.
    const frame = requestAnimationFrame(() => {
      if (document.activeElement === document.body) {
        lastFocused.current?.focus({ preventScroll: true })
      }
    })
    return () => cancelAnimationFrame(frame)
  }, [inFront])
  return (
    <div style={{ display: 'contents' }} onFocus={({ target }) => (lastFocused.current = target)}>
      {children}
    </div>
  )
}
