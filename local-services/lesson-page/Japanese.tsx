import { Fragment } from 'react'
import type { WithRuby } from '@/course/model/CourseCard'
import type { RubySegment } from '@/learning/content/ClipTranscript'

/** Japanese with its readings. */
export function Japanese({ text, reading, ruby }: WithRuby & { reading?: string }) {
  const segments = ruby ?? segmentsOf(text, reading)
  return (
    <span lang="ja">
      {segments.map(({ base, reading }, index) => (
        <Fragment key={index}>
          {mayBreakBefore(segments, index) && <wbr />}
          {reading ? (
            <ruby>
              {base}
              <rt>{reading}</rt>
            </ruby>
          ) : (
            base
          )}
        </Fragment>
      ))}
    </span>
  )
}

/**
 * Kanji mostly begin a word, unless other kanji or a polite prefix stand before them. Kana are parted
 * from kana only where a chunk of the sentence ends.
 */
function mayBreakBefore(segments: readonly RubySegment[], index: number): boolean {
  const { base, reading } = segments[index]!
  const before = segments[index - 1]?.base ?? ''
  return reading ? !/[\p{sc=Han}おご]$/u.test(before) : KANA.test(before) && KANA.test(base)
}

const KANA = /^\P{sc=Han}+$/u

/** One reading over the whole text, but for the kana at its ends, which read as they stand. */
function segmentsOf(text: string, reading = text): RubySegment[] {
  const [, head = '', base = '', tail = ''] = /^(\P{sc=Han}*)(.*?)(\P{sc=Han}*)$/u.exec(text) ?? []
  if (base === '') return [{ base: text }]
  if (!reading.startsWith(head) || !reading.endsWith(tail)) return [{ base: text, reading }]
  const middle = reading.slice(head.length, reading.length - tail.length)
  return [{ base: head }, { base, reading: middle === base ? undefined : middle }, { base: tail }]
}

/** How much room a text may take: the longer it is, the smaller it is drawn. */
export function sizeOf({ length }: string): 'letter' | 'word' | 'line' | 'long' {
  if (length === 1) return 'letter'
  return length <= 4 ? 'word' : length <= 14 ? 'line' : 'long'
}
