import type { DragEnd } from './contract'

export const dragEnd: DragEnd = {
  swallowClick() {
    const swallow = (event: Event) => event.stopPropagation()
    window.addEventListener('click', swallow, { capture: true, once: true })
    setTimeout(() => window.removeEventListener('click', swallow, { capture: true }))
  },
}
