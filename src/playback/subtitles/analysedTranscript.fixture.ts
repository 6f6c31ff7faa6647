import type { ClipTranscript, TranscriptToken } from '@/learning/content/ClipTranscript'
import type { AnalysisToken, AnalysisWord } from '@/learning/content/japaneseAnalysis'

export type WordFixture = Omit<Partial<AnalysisWord>, 'tokens'> & {
  tokens: readonly (Partial<AnalysisToken> & { literal: string })[]
}

/** A line taken apart into chunks of words, and the words in it that can be learned. */
export function analysedTranscript(
  chunks: readonly (readonly WordFixture[])[],
  learnable: readonly (Partial<TranscriptToken> & { surface: string })[] = [],
): ClipTranscript {
  const textOf = ({ tokens }: WordFixture) => tokens.map(({ literal }) => literal).join('')
  const targetText = chunks.flat().map(textOf).join('')
  return {
    targetText,
    supportLanguage: 'en',
    tokens: learnable.map((token) => {
      const startUtf16 = targetText.indexOf(token.surface)
      return {
        tokenId: token.surface,
        startUtf16,
        endUtf16: startUtf16 + token.surface.length,
        isTarget: false,
        identityId: `idn_${token.surface}`,
        ...token,
      }
    }),
    japaneseAnalysis: {
      paragraphs: [
        {
          paragraphID: 7,
          sentenceID: 8,
          chunks: chunks.map((words, chunkIndex) => ({
            id: String(chunkIndex),
            words: words.map((word, wordIndex) => ({
              ...word,
              id: String(wordIndex),
              literal: textOf(word),
              tokens: word.tokens.map((token, index) => ({ id: String(index), ...token })),
            })),
          })),
        },
      ],
    },
  }
}

export const word = (literal: string, more: Partial<AnalysisToken> = {}): WordFixture => ({
  pos: more.pos,
  reading: more.reading,
  tokens: [{ literal, ...more }],
})
