import { focus } from '../focus'
import type { BackButton } from './contract'
import { createHistorySteps } from './historySteps'

const consumers: { onPress: () => void }[] = []
const steps = createHistorySteps(
  () => consumers.length,
  () => consumers.at(-1)?.onPress(),
)

/** The browser's own way back, and the Escape key. */
export const backButton: BackButton = {
  consume(onPress) {
    const consumer = { onPress }
    const leadBack = focus.noteOpening()
    consumers.push(consumer)
    steps.cover()
    return () => {
      consumers.splice(consumers.indexOf(consumer), 1)
      leadBack()
    }
  },
}

function handleKey({ key, repeat, isComposing, keyCode }: KeyboardEvent): void {
  // Safari reports the key that cancelled a candidate only afterwards. Then just its code tells.
  if (key !== 'Escape' || repeat || isComposing || keyCode === 229) return
  // A window listens for the key by itself, and what lies under it stays.
  if (document.querySelector('[aria-modal="true"]')) return
  const consumer = consumers.at(-1)
  if (consumer) consumer.onPress()
  else if (steps.hasPageBelow()) history.back()
}
// While capturing: text fields don't let their keys bubble.
document.addEventListener('keydown', handleKey, true)
