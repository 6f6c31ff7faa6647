import { toHiragana, toRomaji } from 'wanakana'
import { inPieces } from '../../lib/inPieces.ts'

export function japaneseReadingHiragana(text: string): string {
  // The converter drops a long-vowel mark that follows a small "ヮ".
  return inPieces(text.replaceAll('ヮー', 'わあ'), (piece) =>
    toHiragana(piece, { passRomaji: true }),
  )
}

/** How a word sounds in Latin letters. Punctuation doesn't sound. */
export function japaneseReadingRomaji(
  surface: string,
  reading?: string | null,
  partOfSpeech?: string,
): string | undefined {
  if (!surface.trim() || partOfSpeech?.includes('記号')) return undefined
  if (partOfSpeech === '助詞' && surface === 'は') return 'wa'
  return reading?.trim() ? inPieces(reading, toRomaji) : undefined
}
