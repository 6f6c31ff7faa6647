import { nativeVisualTokens } from './tokens/nativeVisualTokens'

const { enabledOpacity, pressedOpacity, disabledOpacity } = nativeVisualTokens.interaction

/** On or off, for screen readers: phones call such a button selected, browsers pressed. */
export const toggledState = (on: boolean) => ({ 'aria-selected': on, 'aria-pressed': on })

/** How strongly a control is drawn: fainter under the finger, faintest when it can't be used. */
export function pressOpacity({ pressed = false, disabled = false }): number {
  if (disabled) return disabledOpacity
  return pressed ? pressedOpacity : enabledOpacity
}
