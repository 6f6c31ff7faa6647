import { isLocaleRTL as workOut } from 'react-native-web/dist/modules/useLocale/isLocaleRTL'

const known = new Map<string, boolean>()

/** react-native-web 0.21.4 remembers this only of languages for which it is true. */
export function isLocaleRTL(locale: string): boolean {
  const isRTL = known.get(locale) ?? workOut(locale)
  known.set(locale, isRTL)
  return isRTL
}
