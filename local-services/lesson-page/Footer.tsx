import { useState, type ReactNode } from 'react'
import { cardCorrect, correctAnswerText } from '@/course/model/capabilityAdapters'
import { blockText, cardBlocks, cardQuestion, cardVideo } from '@/course/model/cardContent'
import type { CourseBlock, CourseCard } from '@/course/model/CourseCard'
import { canContinueCourse, canSubmitCourse, type CardAction } from '@/course/model/reduceCourse'
import { Blocks } from './Blocks'
import { Icon } from './Icon'
import { ReportSheet } from './ReportSheet'
import { say, type TextName } from './texts'
import type { LessonRun } from './useLessonRun'

type FooterProps = { run: LessonRun; card: CourseCard }
type VerdictProps = FooterProps & { correct: boolean; children: ReactNode }
type Step = { label: TextName; action?: CardAction }

/** The one button that leads on, and above it how the answer was. */
export function Footer({ run, card }: FooterProps) {
  const { answer, act } = run
  const correct = answer?.submitted ? cardCorrect(card, answer) : undefined
  const [report, setReport] = useState<'open' | 'sent'>()
  const { label, action } = nextStep({ run, card })
  const maySkip = cardQuestion(card) && cardVideo(card) && correct === undefined
  return (
    <>
      <footer data-grade={correct === undefined ? undefined : correct ? 'right' : 'wrong'}>
        <div className="drawer" role="status">
          {correct !== undefined && (
            <Verdict run={run} card={card} correct={correct}>
              {report === 'sent' ? (
                <span className="thanks">{say('reported')}</span>
              ) : (
                <button
                  className="plain"
                  aria-label={say('report')}
                  onClick={() => setReport('open')}
                >
                  <Icon name="flag" />
                </button>
              )}
            </Verdict>
          )}
        </div>
        {maySkip && (
          <button className="link" onClick={() => act({ type: 'skip' })}>
            {say('skip')}
          </button>
        )}
        <button
          className="action"
          aria-keyshortcuts="Enter"
          disabled={!action}
          onClick={() => action && act(action)}
        >
          {say(label)}
        </button>
      </footer>
      {/* Outside the verdict, which a screen reader says anew at each change within it. */}
      {report === 'open' && (
        <ReportSheet
          about={{ cardId: card.id, answer, correct, timeTakenMs: run.cardMs() }}
          onClose={(sent) => setReport(sent ? 'sent' : undefined)}
        />
      )}
    </>
  )
}

function nextStep({ run: { lesson, attempt, answer }, card }: FooterProps): Step {
  if (canContinueCourse(lesson, attempt)) return { label: 'continue', action: { type: 'continue' } }
  if (card.activity?.kind === 'flashcard') return { label: 'reveal', action: { type: 'reveal' } }
  if (card.activity?.kind === 'write') return { label: 'continue' }
  if (answer?.submitted) return { label: 'tryAgain', action: { type: 'retry-answer' } }
  return {
    label: 'check',
    action: canSubmitCourse(lesson, attempt) ? { type: 'submit' } : undefined,
  }
}

function Verdict({ run, card, correct, children }: VerdictProps) {
  const { coachCue, isSolved } = run
  const { feedback = {} } = cardQuestion(card) ?? {}
  const blocks = [
    ...((isSolved && feedback.explanation) || []),
    ...((correct ? feedback.correct : feedback.incorrect) ?? []),
  ]
  const question = blockText(cardBlocks(card))
  const withoutQuestion = (block: CourseBlock) =>
    block.kind === 'utterance' && block.meaning === question
      ? { ...block, meaning: undefined }
      : block
  const isSpelledOut = blocks.some((block) => block.kind === 'utterance')
  return (
    <div className="verdict">
      <div className="heading">
        {coachCue ? (
          <img src={`assets/${correct ? 'fox-happy' : 'fox-attentive'}.png`} alt="" />
        ) : (
          <Icon name={correct ? 'check' : 'close'} />
        )}
        <h2>{say(coachCue ? `coach${coachCue}` : gradeText(card, correct))}</h2>
        {children}
      </div>
      {!isSolved && <p>{say('lookAgain')}</p>}
      {!correct && isSolved && (
        <>
          <h3>{say('rightAnswer')}</h3>
          {!isSpelledOut && <p className="answer">{correctAnswerText(card)}</p>}
        </>
      )}
      <Blocks blocks={blocks.map(withoutQuestion)} />
    </div>
  )
}

function gradeText({ activity }: CourseCard, correct: boolean): TextName {
  if (activity?.kind === 'write') return 'written'
  return correct ? 'right' : 'wrong'
}
