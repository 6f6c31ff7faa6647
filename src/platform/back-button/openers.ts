import { controlName, findControl } from '../namedControl'

/** What was pressed last, even if it has gone since. */
let pressed: HTMLElement | null = null
const notePress = ({ target }: Event) => {
  pressed = target instanceof Element ? target.closest('button, [tabindex]') : null
}
document.addEventListener('keydown', notePress, true)
document.addEventListener('pointerdown', notePress, true)

/** To be called when something has opened. Its result leads the keyboard back, unless it is elsewhere. */
export function noteOpener(): () => void {
  const opener = pressed
  const lead = () => {
    if (!opener || document.activeElement !== document.body) return
    const control = opener.isConnected ? opener : findControl(document, controlName(opener))
    control?.focus({ preventScroll: true })
  }
  // Once the page below is drawn, and no longer inert.
  return () => void requestAnimationFrame(lead)
}
