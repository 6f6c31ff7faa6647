import type { KeyPresses } from './contract'

const PRESSED_BY_SPACE = ['tab', 'radio', 'switch', 'checkbox', 'menuitem']

// The browser's component library answers the space bar for plain buttons only.
export const keyPresses: KeyPresses = {
  start() {
    document.addEventListener('keydown', pressBySpace)
    return () => document.removeEventListener('keydown', pressBySpace)
  },
}

function pressBySpace(event: KeyboardEvent): void {
  const { key, target, repeat } = event
  if (key !== ' ' || !(target instanceof HTMLElement)) return
  if (!PRESSED_BY_SPACE.includes(target.getAttribute('role') ?? '')) return
  event.preventDefault() // a page would scroll
  if (!repeat) target.click()
}
