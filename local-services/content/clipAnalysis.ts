import { toRomaji } from 'wanakana'
import type { AnalysisWord, JapaneseAnalysis } from '../../src/learning/content/japaneseAnalysis.ts'
import type { ClipWord, ContentClip, Language } from './Content.ts'
import { getWord } from './contentById.ts'
import { DEFINITION_SOURCE } from './dictionaryEntry.ts'
import { PARTS_OF_SPEECH } from './language/partsOfSpeech.ts'
import { soundOf } from './language/sound.ts'

type Chunk = readonly ClipWord[]

const PREDICATES = new Set(['godan', 'ichidan', 'irregular', 'i-adjective', 'auxiliary'])

export function analysisOf(clip: ContentClip, language: Language): JapaneseAnalysis {
  return {
    paragraphs: clip.sentences.map((chunks, sentenceID) => ({
      paragraphID: 0,
      sentenceID,
      chunks: chunks.map((words, at) => ({
        id: String(at),
        link: String(headOf(chunks, at)),
        text: words.map(({ surface }) => surface).join(''),
        words: words.map((word, id) => ({ id: String(id), ...analysed(clip, word, language) })),
      })),
    })),
  }
}

export const tokenIdOf = (clip: ContentClip, word: ClipWord) => `${clip.id}:${word.startUtf16}`

export function transliterationOf(clip: ContentClip): string {
  const sounds = clip.sentences.flat(2).map((word) => soundOf(word.surface, readingOf(word)))
  return toRomaji(sounds.join(' ')).replace(/ (?=[,.?!])/g, '')
}

function analysed(clip: ContentClip, word: ClipWord, language: Language): Omit<AnalysisWord, 'id'> {
  const { surface: literal, parts, explanation } = word
  const entry = lexemeOf(word)
  if (!entry || !explanation) {
    return { literal, pos: 'Symbol', tokens: [{ id: '0', literal, pos: 'Symbol' }] }
  }
  const pos = PARTS_OF_SPEECH[entry.partOfSpeech].tag
  const reading = readingOf(word)
  const explained = { text: explanation[language], baseForm: entry.word, reading }
  return {
    literal,
    pos,
    lemma: entry.word,
    reading,
    learningTokenIds: [tokenIdOf(clip, word)],
    explanations: [{ ...explained, source: DEFINITION_SOURCE, supportLanguage: language }],
    tokens: parts.map((part, at) => ({
      id: String(at),
      literal: part.text,
      // A token's reading is shown above kanji only; of kana it gives the Latin letters.
      // The reading of a kanji is shown above it, and so has to keep its spelling.
      reading: /\p{Script=Han}/u.test(part.text) ? part.reading : soundOf(part.text, part.reading),
      pos: at === 0 ? pos : PARTS_OF_SPEECH.auxiliary.tag,
      lemma: at === 0 ? entry.word : part.text,
      timing: part.timing,
    })),
  }
}

/** The chunk that one depends on: the noun that it describes, else the next predicate. */
function headOf(chunks: readonly Chunk[], at: number): number {
  if (at === chunks.length - 1) return -1
  if (describesNext(chunks[at]!)) return at + 1
  const isPredicate = (chunk: Chunk) =>
    !describesNext(chunk) &&
    chunk.some((word) => PREDICATES.has(lexemeOf(word)?.partOfSpeech ?? ''))
  const predicate = chunks.findIndex((chunk, other) => other > at && isPredicate(chunk))
  return predicate < 0 ? chunks.length - 1 : predicate
}

function describesNext(chunk: Chunk): boolean {
  const last = chunk.at(-1)!
  const kind = lexemeOf(last)?.partOfSpeech
  if (kind === 'i-adjective') return last.surface.endsWith('い')
  return kind === 'determiner' || last.surface === 'の' || last.surface === 'な'
}

const lexemeOf = ({ wordId }: ClipWord) => (wordId ? getWord(wordId) : undefined)
const readingOf = ({ parts }: ClipWord) => parts.map(({ reading }) => reading).join('')
