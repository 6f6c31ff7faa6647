import { useEffect, useState } from 'react'
import { appState } from '@/platform/app-state'

const RESEND_AFTER_MS = 60_000

/** Seconds until a code may be asked for again. It goes by the clock: ticks get lost in the background. */
export function useResendCountdown() {
  const [deadline, setDeadline] = useState(0)
  const [seconds, setSeconds] = useState(0)

  useEffect(() => {
    if (deadline === 0) return
    const tick = () => {
      const left = Math.max(0, Math.ceil((deadline - Date.now()) / 1000))
      if (left === 0) clearInterval(timer)
      setSeconds(left)
    }
    const timer = setInterval(tick, 1000)
    const unsubscribe = appState.subscribe((state) => {
      if (state === 'active') tick()
    })
    return () => {
      unsubscribe()
      clearInterval(timer)
    }
  }, [deadline])

  return {
    seconds,
    restart() {
      setDeadline(Date.now() + RESEND_AFTER_MS)
      setSeconds(RESEND_AFTER_MS / 1000)
    },
  }
}
