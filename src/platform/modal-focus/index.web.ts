import type { ModalFocus } from './contract'

/** The open windows, in the order in which they were opened. */
const windows: HTMLElement[] = []
const silenced = new Set<Element>()
/** The element that had the focus before the first window opened. */
let origin: Element | null = null

export const modalFocus: ModalFocus = {
  enter(view, onEscape) {
    const modal = view as HTMLElement
    const cameFrom = document.activeElement
    if (windows.length === 0) origin = cameFrom
    windows.push(modal)
    silenceTheRest()
    const stopKeys = onEscape && listenForEscape(modal, onEscape)
    if (onEscape) focusOn(modal)
    return () => {
      stopKeys?.()
      windows.splice(windows.indexOf(modal), 1)
      silenceTheRest()
      const below = topWindow()
      if (below) focus(below.contains(cameFrom) ? cameFrom : below)
      // A host whose window is gone at once has tried while the page below was still inert.
      else if (onEscape || document.activeElement === document.body)
        focus(cameFrom?.isConnected ? cameFrom : origin)
    }
  },
}

/** A window outside of the application's root element lies above all windows inside it. */
function topWindow(): HTMLElement | undefined {
  const application = document.getElementById('root')
  return windows.findLast((window) => !application?.contains(window)) ?? windows.at(-1)
}

function listenForEscape(modal: HTMLElement, onEscape: () => void): () => void {
  const handleKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape' && topWindow() === modal) onEscape()
  }
  document.addEventListener('keydown', handleKey)
  return () => document.removeEventListener('keydown', handleKey)
}

/**
 * Focuses the window, not its first button: it is then read from its name on, and Enter presses
 * nothing.
 */
function focusOn(modal: HTMLElement): void {
  modal.tabIndex = -1
  modal.style.outline = 'none'
  focus(modal)
}

function focus(element: Element | null): void {
  if (element instanceof HTMLElement) element.focus({ preventScroll: true })
}

/** Makes everything but the top window inert. To browsers, `aria-modal` alone doesn't do that. */
function silenceTheRest(): void {
  for (const element of silenced) element.removeAttribute('inert')
  silenced.clear()
  let part: Element | null | undefined = topWindow()
  for (; part?.parentElement && part !== document.body; part = part.parentElement) {
    for (const sibling of part.parentElement.children) {
      if (sibling === part || sibling.hasAttribute('inert')) continue
      sibling.setAttribute('inert', '')
      silenced.add(sibling)
    }
  }
}
