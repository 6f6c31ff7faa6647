import type { SecureStore } from './contract'

export const secureStore: SecureStore = {
  available: false,
  getItem: async () => null,
  setItem: async () => {
    throw new Error('Browsers have no secure store.')
  },
  removeItem: async () => {},
}
