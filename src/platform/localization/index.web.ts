import type { Localization } from './contract'

export const localization: Localization = {
  preferredLocales: () => navigator.languages,
}
