import type { TextWeight } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { wordFlashcard: CARD, typography } = nativeVisualTokens

const WEIGHTS = { '500': 'medium', '600': 'semibold', '700': 'bold' } as const

type CardType = { fontSize: number; lineHeight: number; fontWeight?: keyof typeof WEIGHTS }

/** A text's props for one of the card's styles, in the system's Japanese face. */
export const japaneseType = (type: CardType) => ({
  language: 'ja',
  style: [type, { fontFamily: typography.japaneseSubtitle }],
})

/** The interface has a face for each weight: a number on top of it would embolden it twice. */
export function interfaceType({ fontWeight, ...style }: CardType) {
  const weight: TextWeight = fontWeight ? WEIGHTS[fontWeight] : 'regular'
  return { weight, style }
}

export function headwordType(word: string, { compact }: { compact: boolean }) {
  const length = [...word].length
  const size = length <= 3 ? 'Short' : length <= 5 ? 'Medium' : length <= 7 ? 'Long' : 'ExtraLong'
  return CARD[`word${size}${compact ? 'Compact' : ''}`]
}
