import type { WithRuby } from '@/course/model/CourseCard'

/** Japanese with its readings. Without segments, the whole reading stands over the whole text. */
export function Japanese({ text, reading, ruby }: WithRuby & { reading?: string }) {
  const segments = ruby ?? [{ base: text, reading: reading === text ? undefined : reading }]
  return (
    <span lang="ja">
      {segments.map((segment, index) =>
        segment.reading ? (
          <ruby key={index}>
            {segment.base}
            <rt>{segment.reading}</rt>
          </ruby>
        ) : (
          segment.base
        ),
      )}
    </span>
  )
}
