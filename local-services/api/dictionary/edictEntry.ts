import { hash } from 'node:crypto'
import type {
  DictionaryEntry,
  DictionarySense,
} from '../../../src/dictionary/store/dictionaryEntry.ts'
import { readId } from '../ids.ts'

/** Its licence asks for this wherever an entry is shown. */
const EDICT_SOURCE = 'EDICT © Electronic Dictionary Research and Development Group, CC BY-SA'

const HEAD = /^(\S+)(?: \[(\S+)\])? \//
/** What may stand before a meaning: "(v1,vt) (2) (uk) {comp} ". */
const LEADING_MARKS = /^(?:[({][\w,:-]+[)}] )+/
const PART_OF_SPEECH =
  /^(n|v[1-5knrsz].*|v[it]|v-unspec|(n|adj|adv|aux|cop)-.+|adv|aux|conj|cop|ctr|exp|int|num|pn|pref|prt|suf|unc)$/

/** A line is `WORD [READING] /MEANING/MEANING/`. A word in kana has no reading. */
export function edictHead(line: string) {
  const [head, word, reading = word] = HEAD.exec(line) ?? []
  if (!head || !word || !reading) return undefined
  const fields = line.slice(head.length).split('/')
  const meanings = fields.filter((field) => field !== '' && field !== '(P)')
  return meanings.length > 0 ? { word, reading, meanings } : undefined
}

type Head = NonNullable<ReturnType<typeof edictHead>>

/** The file has no ids, so a word is known by its writing and its reading. */
export const edictId = ({ word, reading }: Head) =>
  readId('', hash('sha256', `edict ${word} ${reading}`).slice(0, 32))

export const withoutMarks = (meaning: string) => meaning.replace(LEADING_MARKS, '')

/** Words marked "usually kana" stand under kanji that hardly anybody writes. */
export const shownWord = ({ word, reading, meanings }: Head) =>
  marksOf(meanings[0]!).includes('uk') ? reading : word

export function edictEntry(head: Head): DictionaryEntry {
  const { word, reading } = head
  const shown = shownWord(head)
  const senses = edictSenses(head)
  return {
    id: edictId(head),
    word: shown,
    reading,
    gloss: senses[0]!.gloss.join('; '),
    senses,
    forms: shown === word ? [] : [{ layer: 'writing', surface: word }],
    authorityKey: `edict:${word}:${reading}`,
    definitionSource: EDICT_SOURCE,
  }
}

export function edictSenses({ meanings }: Head): DictionarySense[] {
  const senses: (DictionarySense & { gloss: string[] })[] = []
  for (const meaning of meanings) {
    const marks = marksOf(meaning)
    const parts = marks.filter((mark) => PART_OF_SPEECH.test(mark))
    if (senses.length === 0 || parts.length > 0 || marks.some((mark) => /^\d+$/.test(mark))) {
      const before = senses.at(-1)?.parts_of_speech ?? ['unc']
      senses.push({ parts_of_speech: parts.length > 0 ? parts : before, gloss: [], examples: null })
    }
    senses.at(-1)!.gloss.push(withoutMarks(meaning) || meaning)
  }
  return senses
}

const marksOf = (meaning: string): string[] =>
  LEADING_MARKS.exec(meaning)?.[0].match(/[\w-]+/g) ?? []
