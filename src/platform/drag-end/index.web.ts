import type { DragEnd } from './contract'

export const dragEnd: DragEnd = {
  // To the controls, this is a scroll.
  releasePress: (inside) => void inside?.dispatchEvent(new Event('scroll')),
  swallowClick() {
    const swallow = (event: Event) => event.stopPropagation()
    window.addEventListener('click', swallow, { capture: true, once: true })
    setTimeout(() => window.removeEventListener('click', swallow, { capture: true }))
  },
}
