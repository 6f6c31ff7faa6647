import type {
  ClipTranscript,
  RubySegment,
  TranscriptToken,
} from '@/learning/content/ClipTranscript'

/** A piece of a line: a word that can be learned, or the text between two of them. */
export type SubtitleUnit = TextUnit | WordUnit
type TextUnit = { kind: 'text'; key: string; text: string }
type WordUnit = { kind: 'word'; key: string; word: TranscriptToken }

/** The line in pieces. It stays in one when its words don't fit its text. */
export function subtitleUnits({ targetText, tokens }: ClipTranscript): SubtitleUnit[] {
  const units: SubtitleUnit[] = []
  const seen = new Set<string>()
  let cursor = 0
  const addTextUntil = (end: number) => {
    if (end > cursor) {
      units.push({ kind: 'text', key: `text:${cursor}`, text: targetText.slice(cursor, end) })
    }
  }

  for (const word of tokens) {
    const { tokenId, surface, startUtf16, endUtf16 } = word
    const fits =
      Number.isInteger(startUtf16) &&
      Number.isInteger(endUtf16) &&
      cursor <= startUtf16 &&
      startUtf16 < endUtf16 &&
      endUtf16 <= targetText.length &&
      targetText.slice(startUtf16, endUtf16) === surface &&
      !seen.has(tokenId)
    if (!fits) return [{ kind: 'text', key: 'unbound', text: targetText }]
    addTextUntil(startUtf16)
    units.push({ kind: 'word', key: tokenId, word })
    seen.add(tokenId)
    cursor = endUtf16
  }
  addTextUntil(targetText.length)
  return units
}

/** The words of the line that can be learned, none when they don't fit its text. */
export function boundWords(transcript: ClipTranscript): TranscriptToken[] {
  return subtitleUnits(transcript).flatMap((unit) => (unit.kind === 'word' ? [unit.word] : []))
}

export const unitText = (unit: SubtitleUnit): string =>
  unit.kind === 'text' ? unit.text : unit.word.surface

export function hasReadings({ tokens }: ClipTranscript): boolean {
  return tokens.some(({ ruby }) => ruby?.some(({ reading }) => reading))
}

/** Readings that don't spell the word belong to something else, and are left out. */
export function rubySegments({ ruby = [], surface }: TranscriptToken): readonly RubySegment[] {
  return ruby.map(({ base }) => base).join('') === surface ? ruby : [{ base: surface }]
}
