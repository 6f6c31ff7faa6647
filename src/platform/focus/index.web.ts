import type { Focus } from './contract'
import { focusFirst, focusWhole, goOnIn, noteOpening } from './lostFocus'
import { openWindow, topWindow } from './modalWindows'

export const focus: Focus = {
  noteOpening,
  enterWindow(view, keys) {
    const window = view as HTMLElement
    const leadBack = noteOpening()
    const close = openWindow(window)
    const stopKeys = keys && listenForEscape(window, keys.onEscape)
    if (keys) (keys.focusFirst ? focusFirst : focusWhole)(window)
    return () => {
      stopKeys?.()
      close()
      const { activeElement } = document
      // The window may still be there, fading out.
      if (keys && window.contains(activeElement)) (activeElement as HTMLElement).blur()
      leadBack()
    }
  },
  goOnIn: (view) => goOnIn(view as HTMLElement),
}

function listenForEscape(window: HTMLElement, onEscape: () => void): () => void {
  const handleKey = ({ key, isComposing, keyCode }: KeyboardEvent) => {
    // A candidate of a Japanese or Chinese keyboard is cancelled by the same key.
    if (key !== 'Escape' || isComposing || keyCode === 229) return
    if (topWindow() === window) onEscape()
  }
  // While capturing: text fields don't let their keys bubble.
  document.addEventListener('keydown', handleKey, true)
  return () => document.removeEventListener('keydown', handleKey, true)
}
