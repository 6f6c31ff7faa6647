import { useEffect, useEffectEvent, useRef } from 'react'

/** Plays a cue for each key that differs from the last one played. Null holds it back. */
export function useCueOnce(key: string | null, playCue: () => void): void {
  const played = useRef<string | null>(null)
  const play = useEffectEvent(playCue)
  useEffect(() => {
    if (key === null || key === played.current) return
    played.current = key
    play()
  }, [key])
}
