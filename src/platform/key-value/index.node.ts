import type { KeyValue } from './contract'

const items = new Map<string, string>()

export const keyValue: KeyValue = {
  getItem: async (key) => items.get(key) ?? null,
  setItem: async (key, value) => void items.set(key, value),
  removeItem: async (key) => void items.delete(key),
  getAllKeys: async () => [...items.keys()],
}
