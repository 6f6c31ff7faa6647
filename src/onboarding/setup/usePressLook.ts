import type { ViewStyle } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { setupVisuals } from './setupVisuals'

const SHRUNK = { transform: [{ scale: setupVisuals.pressScale }] }
const DIMMED = { opacity: nativeVisualTokens.interaction.pressedOpacity }

/** How a control looks under the finger: it shrinks a little. `still` says what it does where nothing may move. */
export function usePressLook({ still }: { still: 'dimmed' | 'unchanged' }): ViewStyle | undefined {
  if (!useReducedMotion({ assumed: false })) return SHRUNK
  return still === 'dimmed' ? DIMMED : undefined
}
