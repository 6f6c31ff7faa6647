import type { Localization } from './contract'

// A test finds the source texts on its screens, whatever the machine speaks.
let locales: readonly string[] = ['zh-CN']

export const localization: Localization = {
  preferredLocales: () => locales,
}

export function setPreferredLocales(tags: readonly string[]): void {
  locales = tags
}
