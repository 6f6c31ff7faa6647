// The questionnaire's texts stand in pairs beside what shows them, and don't pass the translator.
import { interfaceLanguage } from '@/i18n/translator'
import { deviceClock } from '@/lib/deviceClock'
import type { AudioSequenceChoice } from './magicAnswers'
import { inTraditional } from './traditionalCopy'

export type OnboardingLocale = 'zh' | 'en'

export const normalizeOnboardingLocale = (languageTag?: string | null): OnboardingLocale =>
  languageTag?.toLowerCase().startsWith('zh') ? 'zh' : 'en'

export const pickCopy = (locale: string, english: string, chinese: string): string =>
  locale !== 'zh' ? english : isTraditional() ? inTraditional(chinese) : chinese

/** The language in which `pickCopy` answers. */
export const copyLanguage = (locale: string): string =>
  locale !== 'zh' ? 'en' : isTraditional() ? 'zh-Hant' : 'zh-CN'

const isTraditional = () => interfaceLanguage() === 'zh-Hant'

const DAY_MS = 86_400_000
const MONTHS = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ')

/** The local date in so many days, without its year. */
export function formatStreakTargetDate(days: number, locale: string, now = new Date()): string {
  const target = deviceClock().read(now.getTime() + days * DAY_MS)
  const [month, day] = [target.getUTCMonth(), target.getUTCDate()]
  return pickCopy(locale, `${MONTHS[month]} ${day}`, `${month + 1}月${day}日`)
}

export function formatAudioSequenceLabel(sequence: AudioSequenceChoice, locale: string): string {
  if (sequence === 'contrast') return pickCopy(locale, 'Real → Clear → Replay', '原片→清晰→回听')
  if (sequence === 'word_first') return pickCopy(locale, 'Word first → Real clip', '先听词→原片')
  return pickCopy(locale, 'Native clip loop', '原片循环')
}
