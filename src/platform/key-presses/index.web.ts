import type { KeyPresses } from './contract'
import { handleRadioKeys } from './radioKeys'

const PRESSED_BY_SPACE = ['tab', 'radio', 'switch', 'checkbox', 'menuitem']

export const keyPresses: KeyPresses = {
  start() {
    document.addEventListener('keydown', pressBySpace)
    document.addEventListener('keydown', handleRadioKeys)
    return () => {
      document.removeEventListener('keydown', handleRadioKeys)
      document.removeEventListener('keydown', pressBySpace)
    }
  },
}

// The browser's component library answers the space bar for plain buttons only.
function pressBySpace(event: KeyboardEvent): void {
  const { key, target, repeat } = event
  if (key !== ' ' || !(target instanceof HTMLElement)) return
  if (!PRESSED_BY_SPACE.includes(target.getAttribute('role') ?? '')) return
  event.preventDefault() // a page would scroll
  if (!repeat) target.click()
}
