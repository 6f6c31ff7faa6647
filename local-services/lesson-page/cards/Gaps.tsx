import { Fragment, useState, type ReactNode } from 'react'
import type {
  GapSelectActivity,
  SentencePart,
  TapCompleteActivity,
} from '@/course/model/CourseCard'
import { Japanese, sizeOf } from '../Japanese'
import { say } from '../texts'
import type { AnswerProps } from './Card'
import { Options, OptionText } from './Choice'
import { Tiles } from './Tiles'

/** Each gap has options of its own. Those of the first open one are shown, or of the one tapped. */
export function GapSelect({
  activity: { sentence, gaps },
  answer,
  isSolved,
  act,
}: AnswerProps<GapSelectActivity>) {
  const [tappedId, setTappedId] = useState<string>()
  const values = answer?.values ?? {}
  const gap =
    gaps.find(({ id }) => id === tappedId) ?? gaps.find(({ id }) => !values[id]) ?? gaps.at(-1)!
  const filling = (slotId: string) => {
    const option = gaps
      .find(({ id }) => id === slotId)
      ?.options.find(({ id }) => id === values[slotId])
    return option && <OptionText {...option} />
  }
  return (
    <>
      <Sentence
        parts={sentence}
        filling={filling}
        openId={gap.id}
        locked={answer?.submitted}
        onTap={setTappedId}
      />
      <Options
        {...gap}
        chosenId={values[gap.id]}
        submitted={answer?.submitted}
        isSolved={isSolved}
        onChoose={(value) => {
          setTappedId(undefined)
          act({ type: 'fill', slotId: gap.id, value })
        }}
      />
    </>
  )
}

/** A tile goes into the first open gap, and back at a tap. */
export function TapComplete({
  activity: { sentence, tokens },
  answer,
  act,
}: AnswerProps<TapCompleteActivity>) {
  const values = answer?.values ?? {}
  const slotIds = sentence.flatMap(({ slotId }) => slotId ?? [])
  const openId = slotIds.find((id) => !values[id])
  const filling = (slotId: string) => {
    const token = tokens.find(({ id }) => id === values[slotId])
    return token && <Japanese {...token} />
  }
  return (
    <>
      <Sentence
        parts={sentence}
        filling={filling}
        openId={openId}
        lastFilledId={slotIds.findLast((id) => values[id])}
        locked={answer?.submitted}
        onTap={(slotId) => act({ type: 'fill', slotId, value: '' })}
      />
      <Tiles
        tokens={tokens}
        usedIds={Object.values(values)}
        locked={answer?.submitted}
        onTap={(value) => openId && act({ type: 'fill', slotId: openId, value })}
      />
    </>
  )
}

type SentenceProps = {
  parts: readonly SentencePart[]
  filling(slotId: string): ReactNode
  /** Where the next answer goes. */
  openId: string | undefined
  lastFilledId?: string
  locked: boolean | undefined
  onTap(slotId: string): void
}

function Sentence({ parts, filling, openId, lastFilledId, locked, onTap }: SentenceProps) {
  const around = parts.map((part) => (part.slotId === undefined ? part.text : '__')).join('')
  const slotIds = parts.flatMap(({ slotId }) => slotId ?? [])
  return (
    <p className="sentence" data-size={sizeOf(around)}>
      {parts.map((part, index) => {
        if (part.slotId === undefined) return <Japanese key={index} {...part} />
        const { slotId } = part
        const filled = filling(slotId)
        return (
          <Fragment key={index}>
            <wbr />
            <button
              className="gap"
              aria-label={filled ? undefined : say('gap', slotIds.indexOf(slotId) + 1)}
              aria-current={slotId === openId}
              aria-keyshortcuts={slotId === lastFilledId ? 'Backspace' : undefined}
              data-filled={Boolean(filled)}
              disabled={locked}
              onClick={() => onTap(slotId)}
            >
              {filled ?? <span lang="ja">{'\u3000'}</span>}
            </button>
          </Fragment>
        )
      })}
    </p>
  )
}
