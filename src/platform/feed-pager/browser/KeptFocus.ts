import { controlName, findControl } from '../../namedControl'

/**
 * Controls are disabled while the pages move, and inert in a page that was left: both take the focus
 * away. After a move by a key, the same control of the page that has come gets it.
 */
export class KeptFocus {
  readonly #track: HTMLElement
  /** The name of the control that had the focus, "" if it has none. Undefined when nothing is kept. */
  #control: string | undefined

  constructor(track: HTMLElement) {
    this.#track = track
  }

  /** Before a key moves the pages. */
  keep(): void {
    const { activeElement } = document
    if (activeElement && this.#track.contains(activeElement))
      this.#control = controlName(activeElement)
  }

  /** Once the pages are at rest, and drawn so. */
  giveBack(): void {
    const name = this.#control
    this.#control = undefined
    if (name === undefined || !isFocusLost()) return
    const page = this.#track.querySelector<HTMLElement>(':scope > :not([inert], [data-footer])')
    if (!page) return
    if (name) findControl(page, name)?.focus({ preventScroll: true })
    if (isFocusLost()) focusOn(page)
  }
}

function focusOn(page: HTMLElement): void {
  page.tabIndex = -1
  page.style.outline = 'none'
  page.focus({ preventScroll: true })
  // Or each press of the mouse on the page would put the focus there.
  page.addEventListener('blur', () => page.removeAttribute('tabindex'), { once: true })
}

function isFocusLost(): boolean {
  const { activeElement, body } = document
  return !activeElement || activeElement === body || activeElement.closest('[inert]') !== null
}
