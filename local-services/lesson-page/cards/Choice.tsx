import { blockText } from '@/course/model/cardContent'
import type { ChoiceActivity, CourseChoice, CourseOption } from '@/course/model/CourseCard'
import { Japanese } from '../Japanese'
import { digitOf } from '../keyboard'
import type { AnswerProps } from './Card'

type OptionsProps = CourseChoice & {
  chosenId: string | undefined
  submitted: boolean | undefined
  isSolved: boolean
  onChoose(optionId: string): void
}

/** Options stand side by side where a row of them has no more characters than this. */
const ROW_LENGTH = 6

export function Choice({ activity, answer, isSolved, act }: AnswerProps<ChoiceActivity>) {
  return (
    <Options
      {...activity}
      chosenId={answer?.optionId}
      submitted={answer?.submitted}
      isSolved={isSolved}
      onChoose={(optionId) => act({ type: 'choose', optionId })}
    />
  )
}

export function Options({
  options,
  correctOptionId,
  chosenId,
  submitted,
  isSolved,
  onChoose,
}: OptionsProps) {
  const columns = options.length === 3 ? 3 : 2
  const areTiles = options.every(({ content }) => blockText(content).length * columns <= ROW_LENGTH)
  const gradeOf = (id: string) =>
    isSolved && id === correctOptionId ? 'right' : id === chosenId ? 'wrong' : 'other'
  return (
    <div className="options" data-tiles={areTiles ? columns : undefined}>
      {options.map((option, index) => (
        <button
          key={option.id}
          className="option"
          aria-pressed={option.id === chosenId}
          aria-keyshortcuts={digitOf(index)}
          data-grade={submitted ? gradeOf(option.id) : undefined}
          disabled={submitted}
          onClick={() => onChoose(option.id)}
        >
          <OptionText {...option} />
        </button>
      ))}
    </div>
  )
}

export function OptionText({ content }: CourseOption) {
  return content.map((block, index) =>
    block.kind === 'utterance' ? (
      <Japanese key={index} {...block} />
    ) : (
      <span key={index}>{blockText([block])}</span>
    ),
  )
}
