import { nativeVisualTokens } from './tokens/nativeVisualTokens'

const { enabledOpacity, pressedOpacity, disabledOpacity } = nativeVisualTokens.interaction

/** How strongly a control is drawn: fainter under the finger, faintest when it can't be used. */
export function pressOpacity({ pressed = false, disabled = false }): number {
  if (disabled) return disabledOpacity
  return pressed ? pressedOpacity : enabledOpacity
}
