import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useHapticScope } from '@/ui/haptics'
import type { HapticEmitter } from '@/ui/haptics'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAppActive } from '@/ui/useAppActive'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { useStableActions } from '@/ui/useStableActions'
import type { MasteryActionProps } from './MasteryAction'

const { masteryCueMs, masteryHoldMs } = nativeVisualTokens.motion

/** One press at a time: the caller's write, then the success cue if the caller asks for it. */
export function useMasteryPress(props: MasteryActionProps) {
  const { mastered, disabled, enabled, onConfirm, onUndo, onError, onBusyChange } = props
  const haptics = useHapticScope(enabled)
  const [busy, setBusy] = useState(false)
  const { celebrating, animating, playCue } = useSuccessCue(enabled)
  const pressing = useRef(false)
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => void (shown.current = false)
  }, [])

  const changeBusy = (next: boolean) => {
    pressing.current = next
    setBusy(next)
    if (shown.current) onBusyChange?.(next)
  }
  async function press(): Promise<void> {
    if (pressing.current || disabled || !enabled) return
    changeBusy(true)
    const emitter = haptics.capture()
    try {
      if (mastered) {
        await onUndo()
        emitter.emit('action')
      } else {
        await onConfirm(() => playCue(emitter))
      }
    } catch (error) {
      if (shown.current) onError(error)
      emitter.emit('reject')
    } finally {
      changeBusy(false)
    }
  }
  return {
    status: celebrating ? 'celebrating' : busy ? 'saving' : 'idle',
    animating,
    ...useStableActions({ press }),
  } as const
}

/** The writer waits for the cue, so it ends at once when there is nobody left to see it. */
function useSuccessCue(enabled: boolean) {
  const reduced = useReducedMotion({ assumed: true })
  const live = useAppActive() && enabled
  const [celebrating, setCelebrating] = useState(false)
  const endCue = useRef(() => {})
  // A ref, since the closure that reads it after the write was made before it.
  const now = useRef({ live: false, reduced })
  useLayoutEffect(() => void (now.current.reduced = reduced), [reduced])
  useLayoutEffect(() => {
    const state = now.current
    state.live = live
    return () => {
      state.live = false
      endCue.current()
    }
  }, [live])

  const playCue = (emitter: HapticEmitter) =>
    new Promise<void>((resolve) => {
      if (!now.current.live) return resolve()
      const delayMs = now.current.reduced ? 0 : masteryCueMs
      const end = () => {
        timers.forEach((timer) => clearTimeout(timer))
        setCelebrating(false)
        resolve()
      }
      const timers = [
        setTimeout(() => emitter.emit('success'), delayMs),
        setTimeout(end, delayMs + masteryHoldMs),
      ]
      endCue.current = end
      setCelebrating(true)
    })
  return { celebrating, animating: celebrating && !reduced, playCue }
}
