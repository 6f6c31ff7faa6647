import { toHiragana } from 'wanakana'
import { inPieces } from '../../lib/inPieces.ts'

/** The form in which dictionary texts are compared: hiragana, lower case, single blanks. */
export function normalizeDictionaryText(text: string): string {
  const lowerCase = text.normalize('NFKC').toLowerCase()
  return inPieces(lowerCase, (piece) =>
    toHiragana(piece, { passRomaji: true, convertLongVowelMark: false }),
  )
    .trim()
    .replace(/\s+/g, ' ')
}

export function dictionaryWords(text: string): string[] {
  return normalizeDictionaryText(text).match(/[\p{L}\p{N}]+(?:['’][\p{L}\p{N}]+)*/gu) ?? []
}
