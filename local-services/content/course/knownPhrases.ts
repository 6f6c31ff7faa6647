// Phrases for lessons that the dictionary and the clips have already, with readings and meanings.
import { clipSources } from '../clipSources.ts'
import type { Translated } from '../Content.ts'
import { getLexicon } from '../language/lexicon.ts'
import { rubyOf } from '../language/ruby.ts'
import { type Copy, phrase, type Phrase } from './phrase.ts'

export function word(text: string): Phrase {
  const lexeme = getLexicon().find((each) => each.word === text)
  if (!lexeme) throw new Error(`The dictionary lacks ${text}`)
  return phrase(withReadings(text, lexeme.reading), copyOf(lexeme.senses[0]!))
}

export function sentence(text: string): Phrase {
  const source = clipSources().find(({ line }) => line.text === text)
  if (!source) throw new Error(`No clip says ${text}`)
  const chunks = source.line.sentences
    .flat()
    .map((words) => words.map(({ surface, reading }) => withReadings(surface, reading)).join(''))
  return phrase(chunks.join(' '), copyOf(source.translation))
}

const withReadings = (text: string, kana: string) =>
  rubyOf(text, kana)
    .map(({ base, reading }) => (reading ? `${base}[${reading}]` : base))
    .join('')

const copyOf = (text: Translated): Copy => [text.en, text['zh-CN']]
