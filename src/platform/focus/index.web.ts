import type { Focus } from './contract'
import { focusWhole, goOnIn, noteOpening } from './lostFocus'
import { openWindow, topWindow } from './modalWindows'

export const focus: Focus = {
  noteOpening,
  enterWindow(view, onEscape) {
    const window = view as HTMLElement
    const leadBack = noteOpening()
    const close = openWindow(window)
    const stopKeys = onEscape && listenForEscape(window, onEscape)
    if (onEscape) focusWhole(window)
    return () => {
      stopKeys?.()
      close()
      const { activeElement } = document
      // The window may still be there, fading out.
      if (onEscape && window.contains(activeElement)) (activeElement as HTMLElement).blur()
      leadBack()
    }
  },
  goOnIn: (view) => goOnIn(view as HTMLElement),
}

function listenForEscape(window: HTMLElement, onEscape: () => void): () => void {
  const handleKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape' && topWindow() === window) onEscape()
  }
  document.addEventListener('keydown', handleKey)
  return () => document.removeEventListener('keydown', handleKey)
}
