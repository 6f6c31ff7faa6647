import { CARD_SLOTS } from './handPath'

const HEADER_FALLBACK_WORDS = ['駅', '電車', '切符']

/** Always three different words: the learner's own, as far as they go. */
export const cardWords = (words: readonly string[]): string[] =>
  [...new Set([...words.filter((word) => word.trim()), ...HEADER_FALLBACK_WORDS])].slice(
    0,
    CARD_SLOTS.length,
  )
