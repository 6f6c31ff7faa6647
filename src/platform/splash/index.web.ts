import type { Splash } from './contract'

// The page itself has the picture until then.
export const splash: Splash = {
  hold: async () => {},
  async hide() {
    document.body.classList.remove('launching')
    document.getElementById('launch-picture')?.remove()
  },
}
