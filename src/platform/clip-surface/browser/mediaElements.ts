/** The events at which a browser begins to allow sound. */
export const PRESSES = ['mousedown', 'touchend', 'keydown', 'click']

/** As many as the feed holds at once, and one for a spoken word. */
const IN_STOCK = 6

// Safari allows sound for each element by itself: only once that was loaded or played during a press.
// A clip that the wheel brings, or a word that is spoken by itself, comes without a press. So each press
// prepares elements in advance, and they are used again and again.
const stock: HTMLVideoElement[] = []
const prepared = new WeakSet<HTMLMediaElement>()

/** An element for a clip or a sound. Give it back afterwards. */
export const takeMediaElement = (): HTMLVideoElement =>
  stock.pop() ?? document.createElement('video')

/** Empties it first: one that is only taken off the page keeps its decoder until it is collected. */
export function returnMediaElement(element: HTMLVideoElement): void {
  element.pause()
  Object.assign(element, { muted: false, defaultPlaybackRate: 1 })
  element.removeAttribute('src')
  element.load()
  if (prepared.has(element)) stock.push(element)
}

function prepareElements(): void {
  while (stock.length < IN_STOCK) {
    const element = document.createElement('video')
    element.load()
    prepared.add(element)
    stock.push(element)
  }
}

for (const name of PRESSES) document.addEventListener(name, prepareElements, { capture: true })
