import { LEVELS } from '../Content.ts'
import type { ContentWord, Level, PartOfSpeech } from '../Content.ts'
import { contentId } from '../contentId.ts'
import { sourceRows } from '../sourceRows.ts'
import type { SourceRow } from '../sourceRows.ts'
import { translated } from '../traditional.ts'
import { PARTS_OF_SPEECH } from './partsOfSpeech.ts'

/** A word as its source row has it. */
export type Lexeme = Omit<ContentWord, 'clipIds' | 'recording'> & {
  /** What stands for it in a scene. */
  picture?: string
}

const HEAD = /^([^\s\d]+)(?: ([^\s\d]+))?(?: (\d+))?$/

let lexicon: readonly Lexeme[] | undefined

export function getLexicon(): readonly Lexeme[] {
  return (lexicon ??= [
    ...LEVELS.flatMap((level) =>
      sourceRows(`words/${level.toLowerCase()}.txt`).map((row) => lexemeOf(row, level)),
    ),
    ...sourceRows('words/other.txt').map((row) => lexemeOf(row)),
  ])
}

export function pictureOf(word: string): string {
  const picture = getLexicon().find((lexeme) => lexeme.word === word)?.picture
  if (!picture) throw new Error(`The word ${word} has no picture`)
  return picture
}

function lexemeOf({ cells, heading, where }: SourceRow, level?: Level): Lexeme {
  const [head = '', english = '', chinese = '', picture] = cells
  const [, written, kana, accent] = HEAD.exec(head) ?? []
  if (!written) throw new Error(`${where}: expected a word, its reading and its accent`)
  if (!(heading in PARTS_OF_SPEECH)) throw new Error(`${where}: ${heading} is no part of speech`)
  const [meanings, chineseMeanings] = [english.split('; '), chinese.split('；')]
  if (!english || !chinese || meanings.length !== chineseMeanings.length) {
    throw new Error(`${where}: each sense needs its English and its Chinese`)
  }
  const [word = '', ...spellings] = written.split('/')
  const [reading = word, ...otherReadings] = kana?.split('/') ?? []
  const authorityKey = `ja:${word}:${reading}`
  return {
    id: contentId('word', authorityKey),
    authorityKey,
    word,
    reading,
    accent: accent === undefined ? undefined : Number(accent),
    partOfSpeech: heading as PartOfSpeech,
    spellings,
    otherReadings,
    senses: meanings.map((meaning, at) => translated(meaning, chineseMeanings[at]!)),
    level,
    picture,
  }
}
