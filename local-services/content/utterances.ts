import { clipSources } from './clipSources.ts'
import { getLexicon } from './language/lexicon.ts'
import type { Line } from './language/readLine.ts'

/** What gets a recording of its own: a word with its accent, or a line. */
export type Utterance = { text: string; reading: string; accent?: number; line?: Line }

export function utterances(): Utterance[] {
  const words = getLexicon().map(({ word, reading, accent }) => ({ text: word, reading, accent }))
  const lines = clipSources().map(({ line }) => ({ text: line.text, reading: line.reading, line }))
  return [...words, ...lines]
}

export const utteranceKey = ({ text, reading, accent }: Utterance) =>
  [text, reading, accent ?? ''].join('|')
