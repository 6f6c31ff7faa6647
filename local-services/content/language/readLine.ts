import type { Translated } from '../Content.ts'
import { inflectionsOf } from './inflections.ts'
import { getLexicon } from './lexicon.ts'
import type { Lexeme } from './lexicon.ts'

/** A word in the form in which a line has it. Punctuation has no lexeme. */
export type LineWord = {
  surface: string
  reading: string
  parts: readonly { text: string; reading: string }[]
  lexeme?: Lexeme
  /** What an ending adds. */
  note?: Translated
  /** Which of the lexeme's senses is meant, when the line says so. */
  sense?: number
}

export type Line = {
  text: string
  reading: string
  /** Sentences of chunks of words. */
  sentences: LineWord[][][]
}

const PUNCTUATION = '、。？！'
const CLINGING = new Set(['particle', 'auxiliary', 'suffix'])

/**
 * Takes a line apart with our own dictionary, so that each of its words has an entry and a reading
 * written by hand. Spaces divide the chunks. Brackets after a word choose between homographs by
 * their reading, as in 辛い[つらい], or name the sense that is meant, as in 飲みます[2].
 */
export function readLine(marked: string): Line {
  const sentences = marked
    .split(/(?<=[。？！])/)
    .map((sentence) => sentence.split(/ |(?<=、)/).filter(Boolean))
    .map((chunks) => chunks.map((chunk) => wordsOf(chunk, marked)))
  const words = sentences.flat(2)
  return {
    text: words.map(({ surface }) => surface).join(''),
    reading: words.map(({ reading }) => reading).join(''),
    sentences,
  }
}

type Path = { cost: number; words: LineWord[] }

/** The cheapest way through the chunk: few words, and after the first mostly particles. */
function wordsOf(chunk: string, line: string): LineWord[] {
  const paths: (Path | undefined)[] = [{ cost: 0, words: [] }]
  for (let start = 0; start < chunk.length; start += 1) {
    const before = paths[start]
    for (let end = chunk.length; before && end > start; end -= 1) {
      const [marks = '', hint] = /^(?:\[(.+?)\])?/.exec(chunk.slice(end)) ?? []
      const word = hinted(getForms().get(chunk.slice(start, end)) ?? [], hint)
      if (!word) continue
      const clings = !word.lexeme || CLINGING.has(word.lexeme.partOfSpeech)
      const cost = before.cost + (clings === start > 0 ? 2 : 3)
      if (cost < (paths[end + marks.length]?.cost ?? Infinity)) {
        paths[end + marks.length] = { cost, words: [...before.words, word] }
      }
    }
  }
  const whole = paths[chunk.length]
  if (!whole) throw new Error(`The dictionary lacks a word of ${chunk} in "${line}"`)
  return whole.words
}

function hinted(forms: readonly LineWord[], hint: string | undefined): LineWord | undefined {
  if (!hint) return forms[0]
  if (!/^\d$/.test(hint)) return forms.find(({ lexeme }) => lexeme?.reading === hint)
  const sense = Number(hint) - 1
  return forms[0]?.lexeme?.senses[sense] && { ...forms[0], sense }
}

let forms: Map<string, LineWord[]> | undefined

/** Where two are written alike, a dictionary form comes before an inflected one. */
function getForms(): ReadonlyMap<string, LineWord[]> {
  if (forms) return forms
  const plain = (text: string, reading: string) => wordOf([{ text, reading }])
  const all = [
    ...[...PUNCTUATION].map((mark) => plain(mark, mark)),
    ...getLexicon().map((lexeme) => ({ ...plain(lexeme.word, lexeme.reading), lexeme })),
    ...getLexicon().flatMap((lexeme) =>
      inflectionsOf(lexeme).map(({ stem, ending, note }) => ({
        ...wordOf([stem, { text: ending, reading: ending }].filter(({ text }) => text)),
        lexeme,
        note,
      })),
    ),
  ]
  return (forms = Map.groupBy(all, ({ surface }) => surface))
}

const wordOf = (parts: LineWord['parts']): LineWord => ({
  surface: parts.map(({ text }) => text).join(''),
  reading: parts.map(({ reading }) => reading).join(''),
  parts,
})
