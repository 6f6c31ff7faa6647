import { useEffect, useRef, useState } from 'react'
import type { CourseCard } from '@/course/model/CourseCard'
import { startAttempt, type CourseAttempt } from '@/course/model/courseAttempt'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import {
  canContinueCourse,
  courseIndex,
  reduceCourse,
  type CardAction,
} from '@/course/model/reduceCourse'
import { useActive, useHost, type Host } from './host'
import { keepRun, keptRun, type Run } from './keptRun'

export type CoachCue = 5 | 10 | 'comfort'
export type LessonRun = ReturnType<typeof useLessonRun>

const DAY_MS = 86_400_000
const MISSES_FOR_COMFORT = 2
/** On one card: the first miss leaves the learner a try of their own. */
const MISSES_FOR_ANSWER = 2

/** One run through the lesson, with the sounds and words of encouragement that go with it. */
export function useLessonRun() {
  const host = useHost()
  const { lesson } = host.environment
  const [run, setRun] = useState(() => keptRun(host) ?? newRun(lesson))
  useEffect(() => keepRun(host, run), [host, run])
  const { attempt, cardStart } = run
  const [coach, setCoach] = useState<{ cue: CoachCue; submission: number }>()
  const studyMs = useStudyClock(attempt.studyMs)
  const card: CourseCard | undefined = lesson.cards[courseIndex(lesson, attempt)]

  function act(action: CardAction): void {
    if (!card) return
    const next = reduceCourse(lesson, attempt, { ...action, cardId: card.id })
    if (next === attempt) return
    const ms = studyMs()
    const isNewCard = next.currentCardId !== card.id
    setRun({
      attempt: { ...next, studyMs: ms },
      cardStart: isNewCard ? { ms, results: next.results.length } : cardStart,
    })
    if (next.results.length === attempt.results.length) return acknowledge(host, action)
    const cue = announceGrade(host, card, next)
    if (cue === undefined) return
    host.request<boolean>('claim-coach', cue).then(
      (granted) => granted && setCoach({ cue, submission: next.results.length }),
      () => {},
    )
  }

  const answer = card && attempt.answers[card.id]
  const misses = attempt.results.slice(cardStart.results).filter((correct) => !correct).length
  return {
    lesson,
    attempt,
    card,
    answer,
    /** Whether the right answer may be seen and heard by now. */
    isSolved:
      answer?.submitted === true &&
      (canContinueCourse(lesson, attempt) || misses >= MISSES_FOR_ANSWER),
    act,
    /** About the last answer only: a card may be answered more than once. */
    coachCue: coach?.submission === attempt.results.length ? coach.cue : undefined,
    streak: runLength(attempt.results, true),
    /** How long the learner has been on this card. */
    cardMs: () => attempt.studyMs - cardStart.ms,
  }
}

const newRun = (lesson: CourseEnvelope): Run => ({
  attempt: startAttempt(lesson),
  cardStart: { ms: 0, results: 0 },
})

function acknowledge(host: Host, { type }: CardAction): void {
  if (type === 'retry-answer') host.cue('retry')
  const picks = type === 'choose' || type === 'fill' || type === 'toggle-token'
  if (picks) host.cue('choice')
  host.haptic(picks ? 'selection' : 'action')
}

/** Gives what the coach has to say about it, if anything. */
function announceGrade(
  host: Host,
  card: CourseCard,
  { results }: CourseAttempt,
): CoachCue | undefined {
  const streak = runLength(results, true)
  const correct = streak > 0
  host.send({ type: 'course-grade', cardId: card.id, correct, submission: results.length })
  host.haptic(correct ? 'success' : 'reject')
  host.cue(streak === 5 ? 'fifth' : streak === 10 ? 'tenth' : correct ? 'correct' : 'incorrect')
  if (streak === 5 || streak === 10) return streak
  return runLength(results, false) === MISSES_FOR_COMFORT ? 'comfort' : undefined
}

/** How many of the last results are like this. */
const runLength = (results: readonly boolean[], result: boolean) =>
  results.length - 1 - results.lastIndexOf(!result)

/** Runs only while the learner sees the page. */
function useStudyClock(earlierMs: number): () => number {
  const active = useActive()
  const clock = useRef<{ earlierMs: number; since?: number }>({ earlierMs })
  useEffect(() => {
    if (!active) return
    const { earlierMs } = clock.current
    const since = performance.now()
    clock.current = { earlierMs, since }
    return () => void (clock.current = { earlierMs: earlierMs + performance.now() - since })
  }, [active])
  return () => {
    const { earlierMs, since = performance.now() } = clock.current
    return Math.min(DAY_MS, Math.max(0, Math.round(earlierMs + performance.now() - since)))
  }
}
