import type { Splash } from './contract'

// The page itself has the launch colour until then.
export const splash: Splash = {
  hold: async () => {},
  hide: async () => document.body.classList.remove('launching'),
}
