import { passOver } from '../tabStops'

const STEPS = new Map([
  ['ArrowDown', 1],
  ['ArrowRight', 1],
  ['ArrowUp', -1],
  ['ArrowLeft', -1],
])

const radiosOf = (group: Element) => [
  ...group.querySelectorAll<HTMLElement>('[role="radio"]:not([aria-disabled="true"])'),
]

/** Radio buttons as browsers have them: a group is one stop for the Tab key, and the arrow keys choose. */
export function handleRadioKeys(event: KeyboardEvent): void {
  if (event.key === 'Tab') {
    for (const group of document.querySelectorAll('[role="radiogroup"]')) leaveOneStop(group)
  }
  const step = STEPS.get(event.key)
  const group = (event.target as Element).closest('[role="radio"]')?.closest('[role="radiogroup"]')
  if (!step || !group || event.altKey || event.metaKey || event.ctrlKey) return
  event.preventDefault() // a page would scroll
  const radios = radiosOf(group)
  const next = radios.at((radios.indexOf(event.target as HTMLElement) + step) % radios.length)
  next?.focus()
  next?.click()
}

function leaveOneStop(group: Element): void {
  const radios = radiosOf(group)
  const stop =
    radios.find((radio) => radio === document.activeElement) ??
    radios.find((radio) => radio.getAttribute('aria-checked') === 'true') ??
    radios[0]
  passOver(radios.filter((radio) => radio !== stop))
}
