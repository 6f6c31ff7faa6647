import { useEffect, useRef, type ReactElement } from 'react'
import { cardCorrect } from '@/course/model/capabilityAdapters'
import { cardBlocks } from '@/course/model/cardContent'
import type { CourseCard } from '@/course/model/CourseCard'
import type { CourseAnswer } from '@/course/model/courseAttempt'
import type { CardAction } from '@/course/model/reduceCourse'
import { Blocks } from '../Blocks'
import { Heading } from '../Heading'
import { Prose } from '../Prose'
import { useSpeech } from '../speech'
import { say } from '../texts'
import { Choice } from './Choice'
import { GapSelect, TapComplete } from './Gaps'
import { TracingPad } from './TracingPad'
import { WordOrder } from './WordOrder'

export type AnswerProps<Activity> = {
  activity: Activity
  answer: CourseAnswer | undefined
  isSolved: boolean
  act(action: CardAction): void
}

type CardProps = Omit<AnswerProps<unknown>, 'activity'> & { card: CourseCard }

const VERDICT_RISE_MS = 300

export function Card(props: CardProps) {
  const { card } = props
  const { activity } = card
  const { failed } = useSpeech()
  const prompt = useRef<HTMLDivElement>(null)
  const submitted = props.answer?.submitted
  // The verdict takes room from the card, and the learner wants to see their answer beside it.
  useEffect(() => {
    if (!submitted) return
    const answer = prompt.current?.nextElementSibling
    const timer = setTimeout(() => answer?.scrollIntoView({ block: 'nearest' }), VERDICT_RISE_MS)
    return () => clearTimeout(timer)
  }, [submitted])
  return (
    <main
      className="card"
      data-kind={activity?.kind === 'teaching' ? activity.purpose : activity?.kind}
      data-right={submitted && cardCorrect(card, props.answer)}
    >
      <Heading>
        <Prose text={card.title ?? ''} />
      </Heading>
      <div ref={prompt} className="prompt">
        <Blocks blocks={cardBlocks(card)} card={card} />
        {failed && (
          <p className="trouble" role="status">
            {say('noSound')}
          </p>
        )}
      </div>
      <Answer {...props} />
    </main>
  )
}

function Answer({ card: { activity }, ...props }: CardProps): ReactElement | null {
  switch (activity?.kind) {
    case 'choice':
      return <Choice activity={activity} {...props} />
    case 'gapSelect':
      return <GapSelect activity={activity} {...props} />
    case 'tapComplete':
      return <TapComplete activity={activity} {...props} />
    case 'wordOrder':
      return <WordOrder activity={activity} {...props} />
    case 'write':
      return <TracingPad activity={activity} {...props} />
    case 'flashcard':
      return (
        <div className="back" aria-live="polite" data-revealed={props.answer?.revealed}>
          {props.answer?.revealed ? (
            <Blocks blocks={activity.answer} />
          ) : (
            <span aria-hidden>?</span>
          )}
        </div>
      )
    case 'teaching':
    case undefined:
      return null
  }
}
