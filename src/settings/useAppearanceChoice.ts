/*
 * Offers the current appearance and a way to change it, with one status for saving and failure, so
 * the two can't be true together.
 */
import { useState } from 'react'
import { changeAppearance, useAppAppearance, type Appearance } from '@/ui/theme/appearance'

export function useAppearanceChoice() {
  const appearance = useAppAppearance()
  const [status, setStatus] = useState<'idle' | 'saving' | 'failed'>('idle')
  const choose = async (next: Appearance) => {
    // A failed status doesn't block, so the same choice can be tried again.
    if (status === 'saving' || next === appearance) return
    setStatus('saving')
    try {
      await changeAppearance(next)
      setStatus('idle')
    } catch {
      setStatus('failed')
    }
  }
  return {
    appearance,
    saving: status === 'saving',
    failed: status === 'failed',
    // The promise can be dropped, as `choose` catches a failed change itself.
    onChoose: (next: Appearance) => void choose(next),
  }
}
