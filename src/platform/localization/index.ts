import { getLocales } from 'expo-localization'
import type { Localization } from './contract'

export const localization: Localization = {
  preferredLocales: () => getLocales().map((locale) => locale.languageTag),
}
