import type { Clipboard } from './contract'

export const clipboard: Clipboard = {
  available: 'clipboard' in navigator,
  copy: (text) => navigator.clipboard.writeText(text),
}
