import { isRecord } from '@/lib/valueChecks'
import type { CourseEnvelope } from './courseEnvelope'

/** One run through a lesson. */
export type CourseAttempt = {
  revision: number
  /** The cards as they were when the run began. */
  cardRevisions: Readonly<Record<string, number>>
  /** Null once the last card is done. */
  currentCardId: string | null
  completed: readonly string[]
  studyMs: number
  /** Whether each answer was right, in the order they were given. */
  results: readonly boolean[]
  answers: Readonly<Record<string, CourseAnswer>>
}

export type CourseAnswer = {
  submitted: boolean
  optionId?: string
  /** What fills each gap. */
  values?: Readonly<Record<string, string>>
  order?: readonly string[]
  revealed?: boolean
  traced?: boolean
}

const MOST_RESULTS = 10_000
const DAY_MS = 86_400_000

export function startAttempt({ revision, cards }: CourseEnvelope): CourseAttempt {
  return {
    revision,
    cardRevisions: Object.fromEntries(cards.map((card) => [card.id, card.revision])),
    currentCardId: cards[0]?.id ?? null,
    completed: [],
    studyMs: 0,
    results: [],
    answers: {},
  }
}

export function courseFinished(
  { cards }: CourseEnvelope,
  { completed }: Pick<CourseAttempt, 'completed'>,
): boolean {
  return cards.every(({ id }) => completed.includes(id))
}

/** Whether the run is finished as the lesson was when it began. */
export function attemptFinished({ cardRevisions, completed }: CourseAttempt): boolean {
  return Object.keys(cardRevisions).every((id) => completed.includes(id))
}

/** The run that a lesson page reports, when it can be one through this very lesson. */
export function validateFinishedAttempt(envelope: CourseEnvelope, attempt: unknown): CourseAttempt {
  if (!isRecord(attempt) || !isFinishedRun(envelope, attempt)) {
    throw new Error('Invalid completed course run')
  }
  return attempt as CourseAttempt
}

function isFinishedRun(lesson: CourseEnvelope, attempt: Record<string, unknown>): boolean {
  const { revision, cards } = lesson
  const { completed, results, studyMs, answers, cardRevisions } = attempt
  return (
    attempt.revision === revision &&
    attempt.currentCardId === null &&
    Array.isArray(results) &&
    results.length <= MOST_RESULTS &&
    results.every((result) => typeof result === 'boolean') &&
    typeof studyMs === 'number' &&
    0 <= studyMs &&
    studyMs <= DAY_MS &&
    isRecord(answers) &&
    isRecord(cardRevisions) &&
    cards.every((card) => cardRevisions[card.id] === card.revision) &&
    Array.isArray(completed) &&
    completed.length === cards.length &&
    new Set(completed).size === completed.length &&
    courseFinished(lesson, { completed })
  )
}
