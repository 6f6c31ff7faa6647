/**
 * Types a deep import that has one function returning a boolean.
 */
declare module 'react-native-web/dist/modules/useLocale/isLocaleRTL' {
  export function isLocaleRTL(locale: string): boolean
}
