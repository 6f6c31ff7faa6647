import { supportedUiLanguage, type InterfaceLanguageOption } from '@/i18n/languages'

/** The language on offer that comes closest to what the learner asked for. */
export function resolveSupportLanguage(
  requested: string,
  options: readonly InterfaceLanguageOption[],
): string {
  const family = supportedUiLanguage(requested)
  const option =
    options.find(({ languageTag }) => languageTag === requested) ??
    options.find(({ languageTag }) => supportedUiLanguage(languageTag) === family) ??
    options[0]
  return option?.languageTag ?? ''
}
