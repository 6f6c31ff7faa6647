type Entry = {
  /** The router's name for its page. */
  id?: string
  /** How many of our own entries lie between the page's first one and this. */
  step?: number
  /** How many lie above each page below this one, the nearest first. */
  below?: readonly number[]
}

/** How long something may take to close after it was asked to. */
const CLOSING_MS = 500

const entry = (): Entry => history.state ?? {}
const stepOf = ({ step = 0 }: Entry) => step
const stepsUpTo = (top: Entry) => [stepOf(top), ...(top.below ?? [])]

/**
 * Gives everything that takes Back a step of its own in the browser's history, above the page's entry.
 * `openCount` tells how much is open, and `close` closes the last of it.
 */
export function createHistorySteps(openCount: () => number, close: () => void) {
  // expo-router 58 counts only its own entries, and writes over the state of the present one.
  const [go, pushState, replaceState] = [history.go, history.pushState, history.replaceState]
  let here = entry()
  history.go = (distance = 0) => {
    const steps = stepsUpTo(here).slice(0, Math.max(0, -distance))
    go.call(
      history,
      steps.reduce((sum, count) => sum - count, distance),
    )
  }
  history.pushState = (state, unused, url) => {
    pushState.call(history, { ...state, below: stepsUpTo(here) }, unused, url)
    here = entry()
  }
  history.replaceState = (state: Entry | null, unused, url) => {
    const { id, step, below } = here
    const kept = state?.id === id ? { step, below } : { below }
    replaceState.call(history, { ...state, ...kept }, unused, url)
    here = entry()
  }

  const cover = () => {
    if (openCount() <= stepOf(here)) return
    pushState.call(history, { ...here, step: stepOf(here) + 1 }, '')
    here = entry()
  }
  const handleMove = (event: PopStateEvent) => {
    const before = here
    here = entry()
    const stepsBack = stepOf(before) - stepOf(here)
    if (here.id !== before.id || stepsBack === 0) return // to another page, which is the router's
    event.stopImmediatePropagation()
    if (stepsBack < 0) return // forward, to the step of something that is closed by now
    if (openCount() > stepOf(here)) {
      const { id } = here
      close()
      // It may only have gone back to its own first page. On another page by now, it gets no step.
      setTimeout(() => here.id === id && cover(), CLOSING_MS)
    } else {
      // What had this step was closed by other means, so the learner wants to leave the page.
      go.call(history, -1)
    }
  }
  window.addEventListener('popstate', handleMove, { capture: true })
  return { cover, hasPageBelow: () => here.below !== undefined }
}
