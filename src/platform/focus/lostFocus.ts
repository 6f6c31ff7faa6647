import { topWindow } from './modalWindows'

/**
 * What the learner pressed last keeps the focus. It loses it when something opens over it, or while it is
 * disabled. When nothing has the focus afterwards, that control gets it back, or the one of the same name
 * if it was drawn anew. If there is none, it was in something that has closed too: then whatever that
 * was opened from gets it.
 */
type Place = { control: HTMLElement; name: string; openedFrom: Place | undefined }

/** What the Tab key reaches, or would if it weren't disabled. */
const CONTROL =
  ':is(a[href], button, input, textarea, [tabindex]):not([tabindex="-1"]:not(:disabled))'

let last: Place | undefined
/** Or the learner taps, and would be shown a ring around a control that was busy. */
let usesKeys = false
/** Where everything was opened from that is open now. */
const openers: (Place | undefined)[] = []

const notePress = (target: EventTarget | null) => {
  const control = target instanceof Element && target.closest<HTMLElement>(CONTROL)
  if (control) last = { control, name: nameOf(control), openedFrom: openers.at(-1) }
}
const handlePress = ({ type, target }: Event) => {
  if (type !== 'click') usesKeys = type !== 'pointerdown'
  notePress(target)
}
// The Tab key has led on once it is released, and a screen reader's press is only a click.
for (const type of ['pointerdown', 'keydown', 'keyup', 'click']) {
  document.addEventListener(type, handlePress, true)
}

/** To be called when something has opened, and its result when that has closed. */
export function noteOpening(): () => void {
  if (!last) notePress(document.activeElement)
  const opener = last
  openers.push(opener)
  return () => {
    openers.splice(openers.lastIndexOf(opener), 1)
    // Once the page below is drawn, and no longer inert.
    requestAnimationFrame(() => leadBack(opener))
  }
}

/** Without a control to go back to, the focus goes to `otherwise`. */
export function leadBack(from = last, otherwise = topWindow()): void {
  if (!isFocusLost()) return
  for (let place = from; place; place = place.openedFrom) {
    const control = isThere(place.control) ? place.control : findControl(place.name)
    if (!control) continue
    last = { ...place, control } // it may still be disabled
    control.focus({ preventScroll: true })
    break
  }
  if (otherwise && isFocusLost()) focusWhole(otherwise)
}

/** Not right after the page has been loaded, when nothing has had the focus yet. */
export function goOnIn(part: HTMLElement): void {
  if (last && isFocusLost()) focusWhole(part)
}

/** Whether what the learner pressed last, by a key, has gone out of view. */
export const hasPressedAway = () => usesKeys && last !== undefined && !isThere(last.control)

new MutationObserver((changes) => {
  const wasBusy = usesKeys && changes.some(({ target }) => target === last?.control)
  if (wasBusy && isFocusLost()) last?.control.focus({ preventScroll: true })
}).observe(document, { subtree: true, attributeFilter: ['disabled'] })

/** Focuses a window or page, not its first button: it is then read from its name on, and Enter presses nothing. */
export function focusWhole(part: HTMLElement): void {
  part.tabIndex = -1
  part.style.outline = 'none'
  part.focus({ preventScroll: true })
  // Or each press of the mouse on it would put the focus there.
  part.addEventListener('blur', () => part.removeAttribute('tabindex'), { once: true })
}

export function focusFirst(part: HTMLElement): void {
  part.querySelector<HTMLElement>(CONTROL)?.focus({ preventScroll: true })
}

function isFocusLost(): boolean {
  const { activeElement, body } = document
  return !activeElement || activeElement === body || activeElement.closest('[inert]') !== null
}

const isThere = (control: HTMLElement) =>
  control.isConnected &&
  !control.closest('[inert]') &&
  control.checkVisibility({ visibilityProperty: true })

const nameOf = (control: Element) =>
  control.getAttribute('data-testid') ?? control.getAttribute('aria-label') ?? ''

const findControl = (name: string) =>
  [...document.querySelectorAll<HTMLElement>(CONTROL)].find(
    (control) => name && nameOf(control) === name && isThere(control),
  )
