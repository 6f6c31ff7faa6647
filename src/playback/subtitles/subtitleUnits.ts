import type {
  ClipTranscript,
  RubySegment,
  TranscriptToken,
} from '@/learning/content/ClipTranscript'
import { groupKinsokuItems, isKinsokuNoLineEnd, isKinsokuNoLineStart } from './kinsoku'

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

/** The pieces of a line in groups that stay together when it breaks. */
export function subtitleUnitGroups(transcript: ClipTranscript): SubtitleUnit[][] {
  const units = subtitleUnits(transcript)
  const pieces = units.length > 1 ? units.flatMap(withMarksApart) : units
  return groupKinsokuItems(pieces, (unit) => (unit.kind === 'text' ? unit.text : unit.word.surface))
}

/** The 」 of 」を has to stay with the word before it, and an opening mark with the word after. */
function withMarksApart(unit: SubtitleUnit): SubtitleUnit[] {
  if (unit.kind === 'word') return [unit]
  const { key, text } = unit
  let [start, end] = [0, text.length]
  while (start < end && isKinsokuNoLineStart(text.charAt(start))) start += 1
  while (end > start && isKinsokuNoLineEnd(text.charAt(end - 1))) end -= 1
  return [text.slice(0, start), text.slice(start, end), text.slice(end)].flatMap((piece, index) =>
    piece ? [{ kind: 'text', key: `${key}:${index}`, text: piece }] : [],
  )
}

export function hasReadings({ tokens }: ClipTranscript): boolean {
  return tokens.some(({ ruby }) => ruby?.some(({ reading }) => reading))
}

/** Readings that don't spell the word belong to something else, and are left out. */
export function rubySegments({ ruby = [], surface }: TranscriptToken): readonly RubySegment[] {
  return ruby.map(({ base }) => base).join('') === surface ? ruby : [{ base: surface }]
}
