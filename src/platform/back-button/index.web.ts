import type { BackButton } from './contract'
import { createHistorySteps } from './historySteps'
import { noteOpener } from './openers'

const consumers: { onPress: () => void }[] = []
const steps = createHistorySteps(
  () => consumers.length,
  () => consumers.at(-1)?.onPress(),
)

/** The browser's own way back, and the Escape key. */
export const backButton: BackButton = {
  consume(onPress) {
    const consumer = { onPress }
    const returnToOpener = noteOpener()
    consumers.push(consumer)
    steps.cover()
    // While capturing: text fields don't let their keys bubble.
    document.addEventListener('keydown', handleKey, true)
    return () => {
      consumers.splice(consumers.indexOf(consumer), 1)
      if (consumers.length === 0) document.removeEventListener('keydown', handleKey, true)
      returnToOpener()
    }
  },
}

function handleKey({ key, repeat, isComposing }: KeyboardEvent): void {
  if (key !== 'Escape' || repeat || isComposing) return
  // A window listens for the key by itself, and what lies under it stays.
  if (!document.querySelector('[aria-modal="true"]')) consumers.at(-1)?.onPress()
}
