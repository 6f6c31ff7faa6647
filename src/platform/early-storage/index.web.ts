import type { EarlyStorage } from './contract'

export const earlyStorage: EarlyStorage = {
  getItem: (key) => localStorage.getItem(key),
  setItem(key, text) {
    try {
      localStorage.setItem(key, text)
    } catch {
      localStorage.removeItem(key) // it is full, and what it held is old now
    }
  },
  removeItem: (key) => localStorage.removeItem(key),
}
