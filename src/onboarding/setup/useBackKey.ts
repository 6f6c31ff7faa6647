import { useEffect, useEffectEvent } from 'react'
import { backButton } from '@/platform/back-button'

/** Takes the system's back key for `onBack`. Without one, the key is left to the system. */
export function useBackKey(onBack: (() => void) | null): void {
  const goBack = useEffectEvent(() => onBack?.())
  const takesKey = onBack !== null
  useEffect(() => (takesKey ? backButton.consume(() => goBack()) : undefined), [takesKey])
}
