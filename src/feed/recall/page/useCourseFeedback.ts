import { useCallback, useEffect, useId, useRef } from 'react'
import { appState } from '@/platform/app-state'
import { clipPreparation } from '@/platform/clip-preparation'
import { useHapticScope, type HapticEmitter } from '@/ui/haptics'

type CourseFeedbackInputs = {
  /** The page shows a judgement. */
  submitted: boolean
  correct: boolean
  enabled: boolean
}

/** Lets a result be heard and felt, once for each press: not when it is undone, or seen again. */
export function useCourseFeedback({ submitted, correct, enabled }: CourseFeedbackInputs) {
  const owner = useId()
  const haptics = useHapticScope(enabled)
  const armed = useRef<HapticEmitter>(null)

  const dismiss = useCallback(() => {
    armed.current = null
    askPlayer(() => clipPreparation.stopFeedback(owner), 'sound cancellation failed')
  }, [owner])

  useEffect(() => {
    const press = armed.current
    if (!press || !submitted || !enabled || appState.current() !== 'active') return
    armed.current = null
    press.emit(correct ? 'success' : 'reject', `course-result:${owner}`)
    askPlayer(() => clipPreparation.playFeedback(owner, correct), 'result sound unavailable')
  }, [submitted, correct, enabled, owner])

  useEffect(() => {
    const unsubscribe = appState.subscribe((state) => state !== 'active' && dismiss())
    return () => {
      unsubscribe()
      dismiss()
    }
  }, [enabled, dismiss])

  const takesPress = enabled && !submitted
  return {
    /** At the press, before the page shows its judgement. Tells whether this press is the one. */
    arm(): boolean {
      if (!takesPress || armed.current) return false
      armed.current = haptics.capture()
      return true
    },
    dismiss,
    select(): void {
      if (takesPress) haptics.capture().emit('selection', `course-select:${owner}`)
    },
  }
}

/**
 * Runs later, in the order of the calls. A failure is only logged: the page says the same without
 * sounds.
 */
function askPlayer(request: () => Promise<void>, failure: string): void {
  Promise.resolve()
    .then(request)
    .catch(() => console.warn(`[pelto][feedback] ${failure}`))
}
