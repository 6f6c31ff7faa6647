import { useEffect, useRef, useState } from 'react'
import { cardAutoplayAudioId } from '@/course/model/cardAutoplayAudioId'
import { cardBlocks, cardQuestion } from '@/course/model/cardContent'
import type { CourseCard } from '@/course/model/CourseCard'
import { canContinueCourse } from '@/course/model/reduceCourse'
import { Card } from './cards/Card'
import { Completion } from './Completion'
import { ExitSheet } from './ExitSheet'
import { Footer } from './Footer'
import { useActive, useHost } from './host'
import { SpeechContext, useCardSpeech } from './speech'
import { say } from './texts'
import { TopBar } from './TopBar'
import { useLessonRun, type LessonRun } from './useLessonRun'

const STREAK_WORTH_SHOWING = 3
/** The sound of the grade has ended by then. */
const AFTER_GRADE_MS = 450

export function LessonPage() {
  const host = useHost()
  const active = useActive()
  const run = useLessonRun()
  const { lesson, attempt, card } = run
  const cardId = card?.id ?? null
  // Said again when the page is uncovered: only then does the application fetch ahead for it.
  useEffect(() => {
    host.send({ type: 'rendered', lessonId: lesson.id, cardId, productGrading: true })
  }, [host, lesson, cardId, active])

  if (!card) return <Completion attempt={attempt} />
  return (
    <>
      <Header run={run} />
      <Step key={card.id} run={run} card={card} />
    </>
  )
}

function Header({ run: { lesson, attempt, answer, streak } }: { run: LessonRun }) {
  const [leaving, setLeaving] = useState(false)
  const isEarned = answer?.submitted && canContinueCourse(lesson, attempt)
  const done = attempt.completed.length + (isEarned ? 1 : 0)
  return (
    <>
      <TopBar
        leaveLabel={say('leave')}
        onLeave={() => setLeaving(true)}
        done={done}
        total={lesson.cards.length}
      >
        {streak >= STREAK_WORTH_SHOWING && (
          <span key={streak} className="streak">
            {say('inARow', streak)}
          </span>
        )}
      </TopBar>
      {leaving && <ExitSheet onStay={() => setLeaving(false)} />}
    </>
  )
}

function Step({ run, card }: { run: LessonRun; card: CourseCard }) {
  const speech = useCardSpeech(card.id)
  useSpokenOnce(speech.speak, cardAutoplayAudioId(card))
  useSpokenOnce(speech.speak, run.isSolved ? audioAfterAnswer(card) : undefined, AFTER_GRADE_MS)
  return (
    <SpeechContext.Provider value={speech}>
      <Card card={card} answer={run.answer} isSolved={run.isSolved} act={run.act} />
      <Footer run={run} card={card} />
    </SpeechContext.Provider>
  )
}

/** Speaks once, as soon as there is something to say and the learner sees the page. */
function useSpokenOnce(
  speak: (materialId: string) => unknown,
  materialId: string | undefined,
  delayMs = 0,
) {
  const active = useActive()
  const spoken = useRef(false)
  useEffect(() => {
    if (!active || !materialId || spoken.current) return
    const timer = setTimeout(() => {
      spoken.current = true
      speak(materialId)
    }, delayMs)
    return () => clearTimeout(timer)
  }, [speak, materialId, active, delayMs])
}

/** The kana that was written, or the sentence that explains the answer. */
function audioAfterAnswer(card: CourseCard): string | undefined {
  const question = cardQuestion(card)
  const blocks = question?.kind === 'write' ? cardBlocks(card) : question?.feedback?.explanation
  return blocks?.find((block) => block.kind === 'utterance')?.audioMaterialId
}
