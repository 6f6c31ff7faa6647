import type { ReducedMotion } from './contract'

const query = () => matchMedia('(prefers-reduced-motion: reduce)')

// Not React Native's own: its browser build mixes up listeners that were written in the same place.
export const reducedMotion: ReducedMotion = {
  read: async () => query().matches,
  subscribe(listener) {
    const media = query()
    const report = () => listener(media.matches)
    media.addEventListener('change', report)
    return () => media.removeEventListener('change', report)
  },
}
