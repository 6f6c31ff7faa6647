import { useSegments } from 'expo-router'
import { NativeUpdateDialog } from '@/updates/NativeUpdateDialog'
import { useNativeUpdatePrompt } from '@/updates/useNativeUpdatePrompt'

/** Offers a new version, above whatever screen the learner is on. */
export function NativeUpdatePromptController() {
  const dialog = useNativeUpdatePrompt(useSegments())
  return dialog && <NativeUpdateDialog {...dialog} />
}
