import type { RubySegment } from '../../../src/learning/content/ClipTranscript.ts'

const KANJI_RUN = /([一-鿿々]+)/

/** Deals a reading out to the runs of kanji: the kana between them show where each run ends. */
export function rubyOf(text: string, reading: string): RubySegment[] {
  const pieces = text.split(KANJI_RUN).filter(Boolean)
  const pattern = pieces.map((piece) => (KANJI_RUN.test(piece) ? '(.+)' : `(${piece})`))
  const readings = new RegExp(`^${pattern.join('')}$`).exec(reading)
  if (!readings) throw new Error(`${reading} is no reading of ${text}`)
  return pieces.map((base, at) =>
    KANJI_RUN.test(base) ? { base, reading: readings[at + 1] } : { base },
  )
}
