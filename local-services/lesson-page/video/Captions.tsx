import type { CoursePageTranscript } from '@/course/player/host/protocol'
import { Japanese, sizeOf } from '../Japanese'

type CaptionsProps = { transcript: CoursePageTranscript; positionMs: number; translated: boolean }

/** What is said, with the word that is heard lit up. */
export function Captions({ transcript, positionMs, translated }: CaptionsProps) {
  const { targetText, tokens, translation } = transcript
  const isWhole = tokens.map(({ text }) => text).join('') === targetText
  return (
    <figcaption>
      <p className="line" data-size={sizeOf(targetText)}>
        {isWhole ? (
          tokens.map(({ id, text, reading, timing }) => (
            <span
              key={id}
              data-heard={timing && timing.startMs <= positionMs && positionMs < timing.endMs}
            >
              <Japanese text={text} reading={reading} />
            </span>
          ))
        ) : (
          <Japanese text={targetText} />
        )}
      </p>
      {translated && translation && <p className="meaning">{translation}</p>}
    </figcaption>
  )
}
