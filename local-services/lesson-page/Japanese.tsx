import { Fragment } from 'react'
import type { WithRuby } from '@/course/model/CourseCard'
import type { RubySegment } from '@/learning/content/ClipTranscript'

/** Japanese with its readings. */
export function Japanese({ text, reading, ruby }: WithRuby & { reading?: string }) {
  const segments = ruby ?? segmentsOf(text, reading)
  return (
    <span lang="ja">
      {segments.map((segment, index) =>
        segment.reading ? (
          <Fragment key={index}>
            {beginsWord(segments[index - 1]) && <wbr />}
            <ruby>
              {segment.base}
              <rt>{segment.reading}</rt>
            </ruby>
          </Fragment>
        ) : (
          segment.base
        ),
      )}
    </span>
  )
}

/** Kanji mostly begin a word, unless other kanji or a polite prefix stand before them. */
const beginsWord = (before: RubySegment | undefined) =>
  !before || !/[\p{sc=Han}おご]$/u.test(before.base)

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
