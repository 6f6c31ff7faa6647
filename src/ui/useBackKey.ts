import { useEffect, useEffectEvent } from 'react'
import { backButton } from '@/platform/back-button'

/** Takes the system's way back while `enabled`. Of several, the one enabled last gets the press. */
export function useBackKey(enabled: boolean, onPress: () => void): void {
  const press = useEffectEvent(onPress)
  useEffect(() => (enabled ? backButton.consume(() => press()) : undefined), [enabled])
}
