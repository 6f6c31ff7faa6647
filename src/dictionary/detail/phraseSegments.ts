import type { DictionaryTerm } from '@/dictionary/store/dictionaryEntry'

export type PhraseSegment = { text: string; match?: DictionaryTerm }

/** Cuts a phrase into the words that can be looked up and the text between. The longest word wins. */
export function phraseSegments(text: string, terms: readonly DictionaryTerm[]): PhraseSegment[] {
  const longestFirst = terms
    .filter((term) => term.text)
    .sort((a, b) => b.text.length - a.text.length)
  const segments: PhraseSegment[] = []
  for (let at = 0; at < text.length;) {
    const match = longestFirst.find((term) => text.startsWith(term.text, at))
    const piece = match?.text ?? text.charAt(at)
    const last = segments.at(-1)
    if (match) segments.push({ text: piece, match })
    else if (last && !last.match) last.text += piece
    else segments.push({ text: piece })
    at += piece.length
  }
  return segments
}
