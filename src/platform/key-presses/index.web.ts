import type { KeyPresses } from './contract'

const PRESSED_BY_SPACE = ['tab', 'radio', 'switch', 'checkbox', 'menuitem']

export const keyPresses: KeyPresses = {
  start() {
    const stopWatching = watchFocusedControl()
    document.addEventListener('keydown', pressBySpace)
    return () => {
      stopWatching()
      document.removeEventListener('keydown', pressBySpace)
    }
  },
}

/** A control that is disabled while it works loses the focus, and gets it back here. */
function watchFocusedControl(): () => void {
  const control = new MutationObserver(([change]) => {
    const { activeElement, body } = document
    if (activeElement === body) (change!.target as HTMLElement).focus({ preventScroll: true })
  })
  function watch({ target }: FocusEvent): void {
    control.disconnect()
    control.observe(target as HTMLElement, { attributeFilter: ['disabled'] })
  }
  document.addEventListener('focusin', watch)
  return () => {
    document.removeEventListener('focusin', watch)
    control.disconnect()
  }
}

// The browser's component library answers the space bar for plain buttons only.
function pressBySpace(event: KeyboardEvent): void {
  const { key, target, repeat } = event
  if (key !== ' ' || !(target instanceof HTMLElement)) return
  if (!PRESSED_BY_SPACE.includes(target.getAttribute('role') ?? '')) return
  event.preventDefault() // a page would scroll
  if (!repeat) target.click()
}
