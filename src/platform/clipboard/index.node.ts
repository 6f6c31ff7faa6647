import type { Clipboard } from './contract'

export const copiedTexts: string[] = []

export const clipboard: Clipboard = {
  available: true,
  copy: async (text) => void copiedTexts.push(text),
}
