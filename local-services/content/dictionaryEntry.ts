import type {
  DictionaryEntry,
  DictionaryExample,
  DictionaryTerm,
  InflectionTable,
  RelatedWordGroup,
} from '../../src/dictionary/store/dictionaryEntry.ts'
import type { ContentWord, Language } from './Content.ts'
import { getClip } from './contentById.ts'
import { inflectionsOf } from './language/inflections.ts'
import { getLexicon } from './language/lexicon.ts'
import { PARTS_OF_SPEECH } from './language/partsOfSpeech.ts'
import { sourceRows } from './sourceRows.ts'
import { translated } from './traditional.ts'

export const DEFINITION_SOURCE = 'mivelo'

const EXAMPLES_PER_SENSE = 2
const RELATIONS = sourceRows('related.txt').map(({ heading, cells }) => ({
  kind: heading as RelatedWordGroup['kind'],
  words: cells,
}))
const TABLE_ROWS = [
  { label: translated('Present', '现在'), plain: [], polite: 'ます' },
  { label: translated('Negative', '否定'), plain: ['ない', 'くない'], polite: 'ません' },
  { label: translated('Past', '过去'), plain: ['た', 'かった'], polite: 'ました' },
  {
    label: translated('Past negative', '过去否定'),
    plain: ['なかった', 'くなかった'],
    polite: 'ませんでした',
  },
  { label: translated('Te-form', '「て」形'), plain: ['て', 'くて'] },
]

export function dictionaryEntry(word: ContentWord, language: Language): DictionaryEntry {
  return {
    id: word.id,
    word: word.word,
    reading: word.reading,
    gloss: word.senses.map((sense) => sense[language]).join(language === 'en' ? '; ' : '；'),
    senses: word.senses.map((sense) => ({
      parts_of_speech: [PARTS_OF_SPEECH[word.partOfSpeech].name[language]],
      gloss: [sense[language]],
      examples: examplesOf(word, sense.en, language),
    })),
    forms: [
      ...word.spellings.map((surface) => ({ layer: 'writing' as const, surface })),
      ...word.otherReadings.map((surface) => ({ layer: 'reading' as const, surface })),
    ],
    authorityKey: word.authorityKey,
    definitionSource: DEFINITION_SOURCE,
    pitchAccent: word.accent === undefined ? null : String(word.accent),
    extensions: {
      related: relatedTo(word, language),
      phrases: [],
      inflections: inflectionTables(word, language),
    },
  }
}

function examplesOf(word: ContentWord, sense: string, language: Language): DictionaryExample[] {
  const examples: DictionaryExample[] = []
  for (const id of word.clipIds) {
    const { sentences, text, translation } = getClip(id)!
    const meant = sentences.flat(2).find(({ wordId }) => wordId === word.id)?.explanation?.en
    if (meant !== sense && !meant?.startsWith(`${sense} (`)) continue
    examples.push({ target_text: text, support_text: translation[language] })
    if (examples.length === EXAMPLES_PER_SENSE) break
  }
  return examples
}

function relatedTo({ word }: ContentWord, language: Language): RelatedWordGroup[] {
  return RELATIONS.filter(({ words }) => words.includes(word)).map(({ kind, words }) => ({
    kind,
    words: words
      .filter((other) => other !== word)
      .map((text) => {
        const other = getLexicon().find((lexeme) => lexeme.word === text)
        if (!other) throw new Error(`The related word ${text} has no entry`)
        const meaning = other.senses[0]![language]
        return { text, reading: other.reading, meaning, identityId: other.id }
      }),
  }))
}

function inflectionTables(word: ContentWord, language: Language): InflectionTable[] {
  const forms = inflectionsOf(word)
  if (forms.length === 0) return []
  const term = (...names: (string | undefined)[]): DictionaryTerm | undefined => {
    const form = forms.find(({ name }) => names.includes(name))
    return form && { text: form.stem.text + form.ending, reading: form.stem.reading + form.ending }
  }
  const rows = TABLE_ROWS.map(({ label, plain, polite }) => ({
    label: label[language],
    plain: plain.length > 0 ? term(...plain) : { text: word.word, reading: word.reading },
    polite: term(polite),
  }))
  return [{ kind: word.partOfSpeech === 'i-adjective' ? 'i_adjective' : 'verb', rows }]
}
