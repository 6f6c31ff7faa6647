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

  // A press may disable its own button or take it away, which would leave the learner nowhere.
  let focused: Node | null = null
  addEventListener('focusin', ({ target }) => void (focused = target as Node))
  new MutationObserver((changes) => {
    const { activeElement, body } = document
    if (activeElement?.matches(':disabled')) nextStop(activeElement)?.focus()
    if (activeElement !== body) return
    const loss = changes.find(({ removedNodes }) =>
      [...removedNodes].some((removed) => removed.contains(focused)),
    )
    if (loss) nextStop(loss.previousSibling ?? loss.target)?.focus()
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['disabled'] })
}

/** Where the Tab key would lead from there, or the top of the card. */
function nextStop(from: Node): HTMLElement | null {
  const isBelow = (other: Element) =>
    from.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING
  const buttons = [...document.querySelectorAll<HTMLElement>('button:enabled')]
  return buttons.find(isBelow) ?? document.querySelector('h1')
}

/** The digit that picks the option at this place. */
export const digitOf = (index: number): string | undefined =>
  index < 9 ? String(index + 1) : undefined
