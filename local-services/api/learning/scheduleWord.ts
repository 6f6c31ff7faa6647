import { DefaultScheduler, Rating, State } from 'ts-fsrs'
import { INTRADAY_LEAD_MS } from '../../../src/learning/progress/dailyGoals.ts'
import { answerStep, MASTERED_DAYS } from '../../../src/learning/recall/memoryTier.ts'
import type { Calendar } from './calendar.ts'

const DAY_MS = 86_400_000
const LEARNING_STEPS = ['1m', '10m'] as const

const scheduler = await DefaultScheduler({
  version: 'FSRS-5',
  enableFuzz: false,
  enableShortTerm: true,
  learningSteps: LEARNING_STEPS,
  relearningSteps: ['10m'],
})

type Card = ReturnType<typeof scheduler.newCard>

const PHASES = {
  [State.New]: 'new',
  [State.Learning]: 'learning',
  [State.Review]: 'review',
  [State.Relearning]: 'relearning',
} as const

const GRADES = {
  watch: Rating.Good,
  recall_pass: Rating.Good,
  /** The right answer to a question that was answered on another device already. */
  recall_repeat: Rating.Good,
  recall_fail: Rating.Again,
  known: Rating.Easy,
} as const

/** One time that a learner met a word. */
export type Meeting = {
  fact: keyof typeof GRADES
  at: string
  /** The learner had put the word back among those to be learned. */
  afresh?: boolean
}

/** A word's schedule, named as the table and the feed state name it. */
export type WordCard = {
  identity_id: string
  phase: (typeof PHASES)[State]
  due_at: string
  due_queue: 'intraday_learning' | 'review'
  stability: number
  difficulty: number
  scheduled_days: number
  scheduled_secs: number
  remaining_steps: number | null
  reps: number
  lapses: number
  last_review_at: string
  revision: number
  introduced_at: string
  last_met_at: string
  last_recall_at: string | null
  /** Since when the intervals are long enough to call it mastered. */
  mastered_at: string | null
  /** From when it is asked in recall. */
  askable_at: string
  meetings: number
}

/**
 * The card that follows from a word's meetings, given the earliest first. Watching introduces a
 * word. From then on only answers move it, since seeing a word again proves nothing.
 */
export function scheduleWord(
  wordId: string,
  history: readonly Meeting[],
  calendar: Calendar,
): WordCard {
  const allMeetings = introductionFirst(history)
  const meetings = allMeetings.slice(
    Math.max(
      0,
      allMeetings.findLastIndex(({ afresh }) => afresh),
    ),
  )
  const introducedAt = meetings[0]!.at
  const reviews = meetings.filter(movesCard)

  let card = scheduler.newCard({ now: new Date(introducedAt), cardId: wordId })
  let masteredAt: string | null = null
  for (const { fact, at } of reviews) {
    // One right answer ends the learning steps, also after a wrong one: the ladder promises that.
    const ready =
      card.state === State.Learning ? { ...card, learningStep: LEARNING_STEPS.length - 1 } : card
    const reviewed = scheduler.review({ card: ready, grade: GRADES[fact], now: new Date(at) }).card
    const isPassed = fact === 'recall_pass' && reviewed.state === State.Review
    card = isPassed ? { ...reviewed, ...promisedInterval(card, reviewed, at) } : reviewed
    const mastered = card.state === State.Review && card.scheduledDays >= MASTERED_DAYS
    masteredAt = mastered ? (masteredAt ?? at) : null
  }

  const lastReviewAt = reviews.at(-1)!.at
  const intraday = card.state !== State.Review
  const exactlyDue = card.dueAt.toISOString()
  // What falls due on a day is due all that day, or the day's numbers would grow by the hour.
  const dueAt = intraday ? exactlyDue : calendar.beginningOfDay(exactlyDue)
  return {
    identity_id: wordId,
    phase: PHASES[card.state],
    due_at: dueAt,
    due_queue: intraday ? 'intraday_learning' : 'review',
    stability: card.stability,
    difficulty: card.difficulty,
    scheduled_days: card.scheduledDays,
    scheduled_secs: Math.round((Date.parse(exactlyDue) - Date.parse(lastReviewAt)) / 1000),
    remaining_steps: stepsLeft(card) ?? null,
    reps: card.reps,
    lapses: card.lapses,
    last_review_at: lastReviewAt,
    revision: allMeetings.filter(movesCard).length,
    introduced_at: introducedAt,
    last_met_at: meetings.at(-1)!.at,
    last_recall_at: meetings.findLast(({ fact }) => fact.startsWith('recall'))?.at ?? null,
    mastered_at: masteredAt,
    askable_at: intraday ? new Date(Date.parse(dueAt) - INTRADAY_LEAD_MS).toISOString() : dueAt,
    meetings: meetings.length,
  }
}

const movesCard = ({ fact, afresh }: Meeting, index: number) =>
  index === 0 || afresh || (fact !== 'watch' && fact !== 'recall_repeat')

/** No word is asked before it was watched: an earlier answer came from a device whose clock is behind. */
function introductionFirst(meetings: readonly Meeting[]): readonly Meeting[] {
  const watched = meetings.findIndex(({ fact }) => fact === 'watch')
  if (watched <= 0 || !meetings[0]!.fact.startsWith('recall')) return meetings
  const introduction = meetings[watched]!
  const answers = meetings.slice(0, watched).map((answer) => ({ ...answer, at: introduction.at }))
  return [introduction, ...answers, ...meetings.slice(watched + 1)]
}

/** The days that the learner was told with the answer. From the last rung on the scheduler decides. */
function promisedInterval(asked: Card, reviewed: Card, at: string) {
  const { scheduledDays, reps } = asked
  const word = { phase: PHASES[asked.state], scheduledDays, reps, remainingSteps: stepsLeft(asked) }
  const { nextScheduledDays } = answerStep(word, 'passed')
  const days = nextScheduledDays ?? Math.max(MASTERED_DAYS, reviewed.scheduledDays)
  return { scheduledDays: days, dueAt: new Date(Date.parse(at) + days * DAY_MS) }
}

function stepsLeft({ state, learningStep }: Card): number | undefined {
  if (state === State.Relearning) return 1
  return state === State.Learning ? LEARNING_STEPS.length - learningStep : undefined
}
