import type { WordLookupResult } from '@/dictionary/store/WordLookupResult'
import { interfaceLanguage, t } from '@/i18n/translator'
import type { IdentityState } from '@/learning/progress/identityState'

export type TextFeedWord = Pick<IdentityState, 'identityId' | 'writtenForm' | 'reading'>

/** What the text-feed page draws. */
export type TextFeedCard = {
  word: string
  reading?: string
  meaning?: string
  explanation?: string
  language: string
  position: number
  total: number
  canSpeak: boolean
  labels: { next: string; close: string; exit: string; audio: string }
}

/** Until the dictionary has answered, the word stands alone. */
export function textFeedCard(
  { identityId, writtenForm, reading }: TextFeedWord,
  lookup: WordLookupResult | null | undefined,
  place: Pick<TextFeedCard, 'position' | 'total' | 'canSpeak'>,
): TextFeedCard {
  const entry = lookup?.entries.find((each) => each.identityId === identityId)
  const [first, second] = entry?.definitions.flatMap(({ senses }) => senses) ?? []
  return {
    word: entry?.headword ?? writtenForm,
    reading: entry?.reading ?? reading ?? undefined,
    meaning: first?.glosses.join('、'),
    explanation: first?.explanation ?? second?.glosses.join('、'),
    language: interfaceLanguage(),
    ...place,
    labels: {
      next: t('继续'),
      close: t('关闭'),
      exit: t('退出'),
      audio: t('朗读 {{word}}', { word: writtenForm }),
    },
  }
}
