import type { RubySegment } from '@/learning/content/ClipTranscript'
import { type Language, LANGUAGES } from '../Content.ts'
import { traditional } from '../traditional.ts'

/** One text in each of the learners' languages. The third is converted when left out. */
export type Copy = readonly [english: string, simplified: string, traditional?: string]

export const inLanguage = (copy: Copy, language: Language): string =>
  copy[LANGUAGES.indexOf(language)] ?? traditional(copy[1])

/** Japanese as it is written and as it is read, in kana. */
export type Japanese = { text: string; reading: string; ruby?: readonly RubySegment[] }

/** A word or a sentence that a lesson teaches. */
export type Phrase = Japanese & { written: string; chunks: readonly Japanese[]; meaning: Copy }

const WITH_READING = /([\p{Script=Han}ヶ]+)\[([^\]]+)\]/gu

/**
 * Readings stand in brackets after their kanji, and blanks part the chunks that exercises move
 * around: `私[わたし]は 学生[がくせい] です。` The ruby has no part that reaches from one into the next.
 */
export function phrase(written: string, meaning: Copy): Phrase {
  return { ...japanese(written), written, chunks: written.split(' ').map(japanese), meaning }
}

export function japanese(written: string): Japanese {
  const joined = written.replaceAll(' ', '')
  const reading = joined.replace(WITH_READING, '$2')
  if (/[\p{Script=Han}[\]]/u.test(reading)) throw new Error(`A reading is missing in ${written}`)
  const text = joined.replace(WITH_READING, '$1')
  return written === reading
    ? { text, reading }
    : { text, reading, ruby: written.split(' ').flatMap(rubyOf) }
}

/** Splitting gives what stands between kanji, the kanji, their reading, and so on. */
function rubyOf(written: string): RubySegment[] {
  const pieces = written.split(WITH_READING)
  return pieces.flatMap((base, at) => {
    if (base === '' || at % 3 === 2) return []
    return at % 3 === 1 ? { base, reading: pieces[at + 1] } : { base }
  })
}
