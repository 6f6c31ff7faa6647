import type { KeyPresses } from './contract'
import { handleRadioKeys } from './radioKeys'

const PRESSED_BY_SPACE = ['tab', 'radio', 'switch', 'checkbox', 'menuitem']

export const keyPresses: KeyPresses = {
  start() {
    const stopWatching = watchPressedControl()
    document.addEventListener('keydown', pressBySpace)
    document.addEventListener('keydown', handleRadioKeys)
    return () => {
      stopWatching()
      document.removeEventListener('keydown', handleRadioKeys)
      document.removeEventListener('keydown', pressBySpace)
    }
  },
}

/** A control that is disabled while it works loses the focus, and gets it back here. */
function watchPressedControl(): () => void {
  let pressed: EventTarget | null = null
  let busy: EventTarget | null = null
  const notePress = ({ target }: KeyboardEvent) => (pressed = target)
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) {
      const isDisabled = (target as Element).matches(':disabled')
      if (isDisabled && target === pressed) busy = target
      if (isDisabled || target !== busy) continue
      busy = null
      const { activeElement, body } = document
      if (activeElement === body) (target as HTMLElement).focus({ preventScroll: true })
    }
  })
  observer.observe(document, { subtree: true, attributeFilter: ['disabled'] })
  document.addEventListener('keydown', notePress, true)
  return () => {
    document.removeEventListener('keydown', notePress, true)
    observer.disconnect()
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
