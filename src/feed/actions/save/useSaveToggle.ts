import { useLayoutEffect, useRef } from 'react'
import { errorMessage } from '@/lib/errors/errorMessage'
import { useHapticScope } from '@/ui/haptics'
import type { ClipSave } from './useClipSave'

type SaveToggle = {
  save: ClipSave
  feedbackEnabled: boolean
  /** Null takes the last one back. */
  onError: (message: string | null) => void
}

/** A press on the save row. Only the outcome of the latest press on this clip is felt or shown. */
export function useSaveToggle({ save, feedbackEnabled, onError }: SaveToggle) {
  const haptics = useHapticScope(feedbackEnabled)
  const burstArmedRef = useRef(false)
  const generation = useRef(0)
  useLayoutEffect(() => void (generation.current += 1), [save.scope])

  async function toggleSave(): Promise<void> {
    if (save.loading) return
    const emitter = haptics.capture()
    burstArmedRef.current = !save.error && !save.saved
    const request = save.error ? save.retry().then(() => false) : save.setSaved(!save.saved)
    if (!request) {
      burstArmedRef.current = false
      return
    }
    const press = ++generation.current
    onError(null)
    try {
      const written = await request
      if (press !== generation.current) return
      if (written) emitter.emit('action', 'clip-save')
      else burstArmedRef.current = false
    } catch (error) {
      if (press !== generation.current) return
      burstArmedRef.current = false
      onError(errorMessage(error, '无法记入词本。'))
      emitter.emit('reject', 'clip-save')
    }
  }
  return { burstArmedRef, toggleSave }
}
