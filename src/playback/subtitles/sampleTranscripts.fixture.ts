/*
 * Provides a short and a long analysed transcript, and one without analysis. All are put together
 * from the same words, and the short and the long one share their ending and their learnable
 * words, so they differ in length but not in what is learned.
 */
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { analysedTranscript, word, type WordFixture } from './analysedTranscript.fixture'

const noun = (literal: string, reading: string) => word(literal, { pos: 'Meshi', reading })
const particle = (literal: string) => word(literal, { pos: 'Joshi', reading: literal })
const mark = (literal: string) => word(literal, { pos: 'Symbol' })
/**
 * The second token starts at 1801, one past the end of the first, because the ends of a span are
 * inclusive when playing words are looked up: at 1800 ms only 食べ matches, at 1801 only た.
 */
const ate: WordFixture = {
  pos: 'Doushi',
  reading: 'タベタ',
  lemma: '食べる',
  learningTokenIds: ['食べた'],
  explanations: [{ text: 'ate', source: 'editor', supportLanguage: 'en' }],
  tokens: [
    { literal: '食べ', reading: 'タベ', pos: 'Doushi', timing: { startMs: 1500, endMs: 1800 } },
    { literal: 'た', reading: 'タ', pos: 'Jo:Doushi', timing: { startMs: 1801, endMs: 2000 } },
  ],
}
const sushi = { ...noun('寿司', 'スシ'), learningTokenIds: ['寿司'] }
/**
 * Two chunks. The brackets and the full stop are words of their own, which gives the line-breaking
 * rules something to hold together.
 */
const ending = [
  [mark('「'), sushi, mark('」'), particle('を')],
  [ate, mark('。')],
]
/**
 * The surfaces are the same strings as the `learningTokenIds` above; change both together, or the
 * words lose their link.
 */
const learnable = [
  { surface: '寿司', ruby: [{ base: '寿司', reading: 'すし' }] },
  { surface: '食べた', isTarget: true, ruby: [{ base: '食', reading: 'た' }, { base: 'べた' }] },
]
const today = [noun('今日', 'キョウ'), particle('は')]

/** 今日は「寿司」を食べた。 */
export const shortTranscript: ClipTranscript = {
  ...analysedTranscript([today, ...ending], learnable),
  supportTranslation: 'I had sushi today.',
}

export const longTranscript: ClipTranscript = {
  ...analysedTranscript(
    [
      [...today, mark('、')],
      [noun('駅前', 'エキマエ'), particle('の')],
      [noun('商店街', 'ショウテンガイ'), particle('で'), mark('、')],
      [noun('高校', 'コウコウ'), noun('時代', 'ジダイ'), particle('の')],
      [noun('友達', 'トモダチ'), particle('と')],
      ...ending,
    ],
    learnable,
  ),
  supportTranslation:
    'Today I had sushi with a friend from high school, at the shops by the station.',
}

/**
 * A shallow copy: everything but the analysis is still shared with the short transcript.
 */
export const unanalysedTranscript = { ...shortTranscript, japaneseAnalysis: undefined }
