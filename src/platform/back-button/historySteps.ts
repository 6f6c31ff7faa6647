/**
 * A history entry's state: the router's page id, and how many of our own entries lie above that
 * page.
 */
type Entry = { id?: string; step?: number }

/** How long something may take to close after it was asked to. */
const CLOSING_MS = 500

const entry = (): Entry => history.state ?? {}
const stepOf = ({ step = 0 }: Entry) => step

/**
 * Gives everything that takes Back a step of its own in the browser's history, above the page's entry.
 * `openCount` tells how much is open, and `close` closes the last of it.
 */
export function createHistorySteps(openCount: () => number, close: () => void) {
  // The router counts only its own entries, and writes over the state of the present one.
  const [go, pushState, replaceState] = [history.go, history.pushState, history.replaceState]
  let here = entry()
  history.go = (distance = 0) => go.call(history, distance < 0 ? distance - stepOf(here) : distance)
  history.pushState = (state, unused, url) => {
    pushState.call(history, state, unused, url)
    here = entry()
  }
  history.replaceState = (state: Entry | null, unused, url) => {
    const isSame = state?.id === here.id && stepOf(here) > 0
    replaceState.call(history, isSame ? { ...state, step: here.step } : state, unused, url)
    here = entry()
  }

  const cover = () => {
    if (openCount() > stepOf(here)) history.pushState({ ...here, step: stepOf(here) + 1 }, '')
  }
  const handleMove = (event: PopStateEvent) => {
    const before = here
    here = entry()
    const stepsBack = stepOf(before) - stepOf(here)
    if (here.id !== before.id || stepsBack === 0) return // to another page, which is the router's
    event.stopImmediatePropagation()
    if (stepsBack < 0) return // forward, to the step of something that is closed by now
    if (openCount() > stepOf(here)) {
      close()
      setTimeout(cover, CLOSING_MS) // it may only have gone back to its own first page
    } else {
      // What had this step was closed by other means, so the learner wants to leave the page.
      go.call(history, -1)
    }
  }
  window.addEventListener('popstate', handleMove, { capture: true })
  return { cover }
}
