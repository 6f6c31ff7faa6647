import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { appState } from '@/platform/app-state'

export type ReadRecovery = {
  /** What the read belongs to. Another one isn't retried for this one's failure. */
  identity: unknown
  active: boolean
  /** The read's last failure, or a function that gives it. */
  failure: unknown
  retry?: () => unknown
  canRetry?: () => boolean
}

// A connection that has just come up often can't carry a request yet.
const RETRY_DELAY_MS = 500

/** Retries a read that the network failed, once for each reconnection. Returns its cancel. */
export function useNetworkReadRecovery(recovery: ReadRecovery): () => void {
  const { identity, active, failure, retry, canRetry } = recovery
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const cancel = useCallback(() => clearTimeout(timer.current), [])
  useLayoutEffect(() => cancel, [cancel, identity, active, failure])

  const curableFailure = useEffectEvent((): unknown => {
    const { connected, foreground } = deviceEnvironment()
    if (!active || !retry || !connected || !foreground || appState.current() !== 'active') return
    const error: unknown = typeof failure === 'function' ? failure() : failure
    return isRecoverableNetworkError(error) && (canRetry?.() ?? true) ? error : undefined
  })
  const retryAfter = useEffectEvent((seen: unknown) => {
    if (curableFailure() === seen) retry?.()
  })

  useEffect(() => {
    let wasConnected = deviceEnvironment().connected
    return subscribeDeviceEnvironment(() => {
      const { connected, foreground } = deviceEnvironment()
      if (!foreground) cancel()
      if (connected === wasConnected) return
      wasConnected = connected
      cancel()
      const seen = curableFailure()
      if (seen) timer.current = setTimeout(() => retryAfter(seen), RETRY_DELAY_MS)
    })
  }, [cancel])
  return cancel
}
