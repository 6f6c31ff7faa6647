import type { ClipTranscript } from '@/learning/content/ClipTranscript'

/** Up to its closing marks, and the quotation marks that close behind them. */
const SENTENCE = /[^。！？!?\n]+[。！？!?]*[」』）)]*/g

/** The sentence that is being said at this time, and the one before it. In a pause, the last one said. */
export function sentenceAt(
  { targetText, tokens }: Pick<ClipTranscript, 'targetText' | 'tokens'>,
  positionMs: number | null | undefined,
): { sentence: string; previousSentence?: string } {
  const sentences = [...targetText.matchAll(SENTENCE)].filter(([text]) => text.trim())
  const begun = tokens.filter(({ timing }) => timing && timing.startMs <= (positionMs ?? -1))
  const offset = Math.max(0, ...begun.map(({ startUtf16 }) => startUtf16))
  const at = Math.max(0, sentences.filter(({ index }) => index <= offset).length - 1)
  return {
    sentence: sentences[at]?.[0].trim() ?? targetText,
    previousSentence: sentences[at - 1]?.[0].trim(),
  }
}
