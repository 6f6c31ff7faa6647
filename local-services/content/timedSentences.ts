/*
 * Walks a line once, word by word, and gives each word its place in the text, its timing, ruby and
 * explanation.
 */
import type { BuiltClip } from './built.ts'
import type { ClipWord, ContentClip, Translated } from './Content.ts'
import { morasOf } from './language/moras.ts'
import type { Line, LineWord } from './language/readLine.ts'
import { rubyOf } from './language/ruby.ts'

/** Deals the spoken moras out to the parts of each word. */
export function timedSentences(line: Line, moras: BuiltClip['moras']): ContentClip['sentences'] {
  // Both counters run on through the whole line, so words have to be visited in spoken order.
  let offset = 0
  let spoken = 0
  const timed = (word: LineWord): ClipWord => {
    const startUtf16 = offset
    offset += word.surface.length
    const parts = word.parts.map((part) => {
      // The start is read before `spoken` moves on: from 3, a part of two moras takes `slice(3,
      // 5)` and leaves 5. When the moras have run out, the part stays without timing.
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
  // A word that names no sense gets the first.
  const meaning = lexeme.senses[sense ?? 0]!
  if (!note) return meaning
  return {
    en: `${meaning.en} (${note.en})`,
    'zh-CN': `${meaning['zh-CN']}（${note['zh-CN']}）`,
    'zh-Hant': `${meaning['zh-Hant']}（${note['zh-Hant']}）`,
  }
}
