import { getManifest } from './built.ts'
import type { Translated } from './Content.ts'

/** Every text that was asked for: what the script converts, and the check expects in the table. */
export const simplifiedTexts = new Set<string>()

/** Traditional Chinese as written in Taiwan. A text that is new since the last build stays as it is. */
export function traditional(simplified: string): string {
  simplifiedTexts.add(simplified)
  return getManifest().traditional[simplified] ?? simplified
}

export const translated = (en: string, simplified: string): Translated => ({
  en,
  'zh-CN': simplified,
  'zh-Hant': traditional(simplified),
})
