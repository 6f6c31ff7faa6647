import { clipSources } from './clipSources.ts'
import { buildCourse, spokenLines } from './course/buildCourse.ts'
import type { CourseLibrary } from './course/CourseSource.ts'
import type { Japanese } from './course/phrase.ts'
import { getLexicon } from './language/lexicon.ts'
import { morasOf } from './language/moras.ts'
import { readLine } from './language/readLine.ts'
import type { Line } from './language/readLine.ts'

/** What gets a recording of its own: a word, perhaps with its accent, or a line. */
export type Utterance = Japanese & { accent?: number; line?: Line }

/** Lessons are only read for their speech here, before any video may have been made. */
const WITHOUT_VIDEOS: CourseLibrary = {
  clip: (text) => ({
    text,
    reading: '',
    clipId: '',
    digest: '',
    startMs: 0,
    endMs: 0,
    meaning: ['', ''],
  }),
  identityId: () => undefined,
}

export function utterances(): Utterance[] {
  const lines = clipSources().map(({ line }) => line)
  const known = new Map<string, Utterance>()
  const add = (spoken: Japanese, details: () => Partial<Utterance> = () => ({})) => {
    const { text, reading } = spoken
    const key = `${text}|${reading}`
    if (!known.has(key)) known.set(key, { text, reading, ...details() })
  }

  for (const { word, reading, accent } of getLexicon())
    add({ text: word, reading }, () => ({ accent }))
  for (const line of lines) add(line, () => ({ line }))
  // A tap on a subtitle speaks the word in the form that it has there.
  for (const word of lines.flatMap(({ sentences }) => sentences.flat(2))) {
    if (word.lexeme) add({ text: word.surface, reading: word.reading })
  }
  for (const spoken of buildCourse('en', WITHOUT_VIDEOS).lessons.flatMap(spokenLines)) {
    const isKana = spoken.text === spoken.reading && morasOf(spoken.text).length === 1
    if (!isKana) add(spoken, () => lookedUp(spoken))
  }
  return [...known.values()]
}

/** Fails for a word that the dictionary lacks, or reads otherwise. */
function lookedUp({ text, reading }: Japanese): Partial<Utterance> {
  // The kana lessons spell words without their kanji.
  const word = getLexicon().find((lexeme) => lexeme.reading === text)
  if (word) return { accent: word.accent }
  const line = readLine(text)
  if (line.reading !== reading) throw new Error(`${text} reads ${line.reading}, not ${reading}`)
  return { line }
}
