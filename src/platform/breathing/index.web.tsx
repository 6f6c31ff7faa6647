import { useEffect, useRef } from 'react'
import type { Breathing as PlatformBreathing } from './contract'

// In a browser `Animated` draws its view again in every frame, just while a page is being loaded.
export const Breathing: PlatformBreathing = ({ periodMs, minOpacity, children }) => {
  const element = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const running = element.current?.animate(
      { opacity: [1, minOpacity] },
      {
        duration: periodMs / 2,
        direction: 'alternate',
        iterations: Infinity,
        easing: 'ease-in-out',
      },
    )
    return () => running?.cancel()
  }, [periodMs, minOpacity])
  return (
    <div ref={element} style={{ flex: 1, display: 'flex' }}>
      {children}
    </div>
  )
}
