import { setStringAsync } from 'expo-clipboard'
import type { Clipboard } from './contract'

export const clipboard: Clipboard = {
  available: true,
  copy: async (text) => void (await setStringAsync(text)),
}
