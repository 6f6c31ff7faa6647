import { AFTER_FIRST_UNLOCK, deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store'
import type { SecureStore, SecureStoreOptions } from './contract'

export const secureStore: SecureStore = {
  available: true,
  getItem: (key, options) => getItemAsync(key, nativeOptions(options)),
  setItem: (key, value, options) => setItemAsync(key, value, nativeOptions(options)),
  removeItem: (key, options) => deleteItemAsync(key, nativeOptions(options)),
}

function nativeOptions(options?: SecureStoreOptions) {
  return options?.afterFirstUnlock ? { keychainAccessible: AFTER_FIRST_UNLOCK } : {}
}
