/**
 * A key presses the button that names it in `aria-keyshortcuts`. Enter and Space keep their usual
 * meaning on a button that the learner has moved to.
 */
export function startKeyboard(): void {
  addEventListener('keydown', (event) => {
    const { key, target, repeat, ctrlKey, metaKey, altKey } = event
    const focused = target instanceof Element ? target : document.body
    const isNative = (key === 'Enter' || key === ' ') && focused.closest('button')
    if (repeat || ctrlKey || metaKey || altKey || isNative || focused.closest('dialog')) return
    const name = CSS.escape(key === ' ' ? 'Space' : key)
    const button = document.querySelector<HTMLElement>(
      `button[aria-keyshortcuts="${name}" i]:enabled`,
    )
    if (!button) return
    event.preventDefault()
    button.click()
  })

  // A click leaves no focus on its button, so that Enter goes on instead of pressing it again.
  addEventListener('mousedown', (event) => {
    if (!(event.target instanceof Element) || !event.target.closest('button:not(dialog *)')) return
    event.preventDefault()
    window.focus()
  })
}

/** The digit that picks the option at this place. */
export const digitOf = (index: number): string | undefined =>
  index < 9 ? String(index + 1) : undefined
