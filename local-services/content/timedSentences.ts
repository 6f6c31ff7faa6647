import type { BuiltClip } from './built.ts'
import type { ClipWord, ContentClip, Translated } from './Content.ts'
import { morasOf } from './language/moras.ts'
import type { Line, LineWord } from './language/readLine.ts'
import { rubyOf } from './language/ruby.ts'

/** Deals the spoken moras out to the parts of each word. */
export function timedSentences(line: Line, moras: BuiltClip['moras']): ContentClip['sentences'] {
  let offset = 0
  let spoken = 0
  const timed = (word: LineWord): ClipWord => {
    const startUtf16 = offset
    offset += word.surface.length
    const parts = word.parts.map((part) => {
      const own = moras.slice(spoken, (spoken += morasOf(part.reading).length))
      const [first, last] = [own[0], own.at(-1)]
      return first && last ? { ...part, timing: { startMs: first[0], endMs: last[1] } } : part
    })
    return {
      surface: word.surface,
      startUtf16,
      parts,
      ruby: rubyOf(word.surface, word.reading),
      wordId: word.lexeme?.id,
      explanation: explanationOf(word),
    }
  }
  return line.sentences.map((chunks) => chunks.map((words) => words.map(timed)))
}

function explanationOf({ lexeme, sense, note }: LineWord): Translated | undefined {
  if (!lexeme) return undefined
  // Which of a particle's uses is meant is rarely marked, so all of them are told.
  const all = lexeme.partOfSpeech === 'particle' && sense === undefined
  const senses = all ? lexeme.senses : [lexeme.senses[sense ?? 0]!]
  const chinese = (language: 'zh-CN' | 'zh-Hant') =>
    senses.map((each) => each[language]).join('；') + (note ? `（${note[language]}）` : '')
  return {
    en: senses.map(({ en }) => en).join('; ') + (note ? ` (${note.en})` : ''),
    'zh-CN': chinese('zh-CN'),
    'zh-Hant': chinese('zh-Hant'),
  }
}
