import { useCallback, useEffect, useRef, useState } from 'react'
import { appState } from '@/platform/app-state'

const RESEND_AFTER_MS = 60_000

/** Seconds until a code may be asked for again. It goes by the clock: ticks get lost in the background. */
export function useResendCountdown() {
  const [seconds, setSeconds] = useState(0)
  const deadline = useRef(0)
  const timer = useRef<ReturnType<typeof setInterval>>(undefined)

  const tick = useCallback(() => {
    const left = Math.max(0, Math.ceil((deadline.current - Date.now()) / 1000))
    if (left === 0) clearInterval(timer.current)
    setSeconds(left)
  }, [])

  const restart = useCallback(() => {
    clearInterval(timer.current)
    deadline.current = Date.now() + RESEND_AFTER_MS
    timer.current = setInterval(tick, 1000)
    tick()
  }, [tick])

  useEffect(() => {
    const unsubscribe = appState.subscribe((state) => {
      if (state === 'active') tick()
    })
    return () => {
      unsubscribe()
      clearInterval(timer.current)
    }
  }, [tick])

  return { seconds, restart }
}
