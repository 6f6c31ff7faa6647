import type { BackButton } from './contract'

const consumers: { onPress: () => void }[] = []

/** A browser's back button belongs to the history. The Escape key takes its place. */
export const backButton: BackButton = {
  consume(onPress) {
    const consumer = { onPress }
    consumers.push(consumer)
    // While capturing: text fields don't let their keys bubble.
    document.addEventListener('keydown', handleKey, true)
    return () => {
      consumers.splice(consumers.indexOf(consumer), 1)
      if (consumers.length === 0) document.removeEventListener('keydown', handleKey, true)
    }
  },
}

function handleKey({ key, repeat, isComposing }: KeyboardEvent): void {
  if (key !== 'Escape' || repeat || isComposing) return
  // A window listens for the key by itself, and what lies under it stays.
  if (!document.querySelector('[aria-modal="true"]')) consumers.at(-1)?.onPress()
}
