import type { EarlyStorage } from './contract'

const items = new Map<string, string>()

export const earlyStorage: EarlyStorage = {
  firstVisit: false,
  getItem: (key) => items.get(key) ?? null,
  setItem: (key, text) => void items.set(key, text),
  removeItem: (key) => void items.delete(key),
}
