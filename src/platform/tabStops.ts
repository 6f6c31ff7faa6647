/** Lets the Tab key that has just been pressed pass over these, as if they could not have the focus. */
export function passOver(elements: readonly HTMLElement[]): void {
  for (const element of elements) element.inert = true
  // The browser moves the focus right after the event.
  setTimeout(() => {
    for (const element of elements) element.inert = false
  })
}
