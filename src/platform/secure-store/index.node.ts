import type { SecureStore } from './contract'

/** What the store holds. Tests put in and look at what they like. */
export const secureItems = new Map<string, string>()

export const secureStore: SecureStore = {
  available: true,
  getItem: async (key) => secureItems.get(key) ?? null,
  setItem: async (key, value) => void secureItems.set(key, value),
  removeItem: async (key) => void secureItems.delete(key),
}
