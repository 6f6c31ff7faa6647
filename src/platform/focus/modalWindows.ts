/** The open windows, in the order in which they were opened. */
const windows: HTMLElement[] = []
const silenced = new Set<Element>()

/** Keeps keyboard and screen reader out of everything but the top window. Returns what closes this one. */
export function openWindow(window: HTMLElement): () => void {
  windows.push(window)
  silenceTheRest()
  return () => {
    windows.splice(windows.indexOf(window), 1)
    silenceTheRest()
  }
}

/** A window outside of the application's root element lies above all windows inside it. */
export function topWindow(): HTMLElement | undefined {
  const application = document.getElementById('root')
  return windows.findLast((window) => !application?.contains(window)) ?? windows.at(-1)
}

/** To browsers, `aria-modal` alone doesn't do that. */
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
