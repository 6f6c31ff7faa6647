/*
 * Walks a phrase's tokens twice, for the transcript's tokens and for the words of its analysis.
 * Both passes name a token by the same index, which is how the target's word finds its token.
 */
import type { ClipTranscript, TranscriptToken } from '@/learning/content/ClipTranscript'
import type { AnalysisWord } from '@/learning/content/japaneseAnalysis'
import { copyLanguage, pickCopy } from '@/onboarding/answers/copy'
import type { OnboardingClipEntry } from './OnboardingClipEntry'

const NOUN = '名詞'

/** The phrase as the subtitle panel shows any clip's line. Only its target can be learned. */
export function buildSubtitleTranscript(
  entry: OnboardingClipEntry,
  locale: 'zh' | 'en',
): ClipTranscript {
  const tokenId = (index: number) => `tok_${entry.id}_${index}`
  // Runs over the joined literals: lengths 2 and 1 give 0 to 2 and 2 to 3. `startUtf16` has to be
  // read before `endUtf16`, whose `+=` moves the offset on.
  let offset = 0
  const tokens = entry.tokens.map(
    ({ literal, reading, isTarget = false }, index): TranscriptToken => ({
      tokenId: tokenId(index),
      identityId: isTarget ? entry.identityId : `idn_ctx_${entry.id}_${index}`,
      surface: literal,
      startUtf16: offset,
      endUtf16: (offset += literal.length),
      isTarget,
      ruby: reading ? [{ base: literal, reading }] : undefined,
    }),
  )
  const words = entry.tokens.map(
    ({ literal, reading, pos = NOUN, isTarget }, index): AnalysisWord => {
      // The literal doubles as lemma, so an inflected form such as しないで stays as it is.
      const form = { literal, reading, lemma: literal, pos }
      const learningTokenIds = isTarget ? [tokenId(index)] : undefined
      return { id: String(index), ...form, learningTokenIds, tokens: [{ id: '0', ...form }] }
    },
  )
  return {
    targetText: entry.tokens.map(({ literal }) => literal).join(''),
    supportTranslation: pickCopy(locale, entry.meaningEn, entry.meaningZh),
    supportLanguage: copyLanguage(locale),
    tokens,
    japaneseAnalysis: {
      paragraphs: [{ paragraphID: 0, sentenceID: 0, chunks: [{ id: '0', words }] }],
    },
  }
}
