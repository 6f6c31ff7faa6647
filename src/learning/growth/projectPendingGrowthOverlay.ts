/*
 * Adds lessons and learning events that are still pending to the growth payload, without changing
 * the payload it was given. Completions and events are first reduced to facts, one day with its
 * counts; the facts then feed the totals, the active days and the daily sums. Days are reckoned in
 * the payload's own time zone and compared with its own today, so that both sides agree on where a
 * day ends.
 */
import type { CourseCompletion } from '@/learning/progress/courseCompletions'
import { learningDay, type LearningDay } from '@/learning/progress/learningDay'
import type { LearningEvent } from '@/learning/progress/learningEvents'
import { isTime } from '@/lib/valueChecks'
import { addCounts, NO_COUNTS, recentDays } from './dayCounts'
import type { DailyFact, LearningGrowthPayload } from './LearningGrowthPayload'

type PendingCompletion = Pick<CourseCompletion, 'lessonId' | 'completedAt'> & {
  attempt: { studyMs?: number }
}
type PendingEvent = Pick<LearningEvent, 'resolution' | 'reviewedAt' | 'clipId'>

/** Counts what the server hasn't got yet. New words and memory tiers are the server's to decide. */
export function projectPendingGrowthOverlay(
  payload: LearningGrowthPayload,
  completions: readonly PendingCompletion[],
  events: readonly PendingEvent[],
): LearningGrowthPayload {
  if (completions.length === 0 && events.length === 0) return payload
  const { today, timeZone, lessons30d } = payload
  // A time that can't be read counts as today, so the work isn't lost.
  const dayOf = (time: string) => (isTime(time) ? learningDay(time, timeZone) : today)

  const lessons = firstOfEachLesson(completions).map(({ completedAt, attempt }) => ({
    day: dayOf(completedAt),
    studyMs: wholeMs(attempt.studyMs),
    completedLessons: 1,
  }))
  const pastEvents = events
    .map((event) => ({ ...event, day: dayOf(event.reviewedAt) }))
    .filter(({ day }) => day <= today)
  const facts: DailyFact[] = [...lessons, ...pastEvents.flatMap((event) => factOf(event) ?? [])]
  // Lessons dated after today, as from a device clock that runs ahead, still count in the totals,
  // but get no daily fact and no active day.
  const pastFacts = facts.filter(({ day }) => day <= today)
  // A clip watched to its end makes its day active even though it yields no fact.
  const watches = pastEvents.filter(isWholeWatch)
  const activeDays = [...pastFacts, ...watches].map(({ day }) => day)
  const recent = recentDays(today)

  return {
    ...payload,
    listeningTotalMs: facts.reduce((ms, { studyMs = 0 }) => ms + studyMs, payload.listeningTotalMs),
    completedLessons: payload.completedLessons + lessons.length,
    ...(lessons30d !== undefined && {
      lessons30d: lessons30d + lessons.filter(({ day }) => recent.includes(day)).length,
    }),
    watchedClips:
      payload.watchedClips + new Set(watches.flatMap(({ clipId }) => clipId ?? [])).size,
    activeDaysAll: [...new Set([...payload.activeDaysAll, ...activeDays])].sort(),
    dailyFacts: sumByDay([...payload.dailyFacts, ...pastFacts]),
  }
}

/**
 * A lesson that waits twice counts once, and its first entry in the list gives the day and the
 * study time.
 */
const firstOfEachLesson = (completions: readonly PendingCompletion[]) =>
  completions.filter(
    ({ lessonId }, index) => completions.findIndex((each) => each.lessonId === lessonId) === index,
  )

/**
 * A recall counts one reviewed word and no time. Listening counts only with at least one whole
 * millisecond; other actions give null, which the caller drops.
 */
function factOf({ day, resolution }: PendingEvent & { day: LearningDay }): DailyFact | null {
  if (resolution.action === 'recall_meaning') return { day, reviewedWords: 1 }
  const studyMs = resolution.action === 'record_listening' ? wholeMs(resolution.elapsedMs) : 0
  return studyMs > 0 ? { day, studyMs } : null
}

const isWholeWatch = ({ resolution }: PendingEvent) =>
  resolution.action === 'advance_no_question' && resolution.watchCompletion === 'ended'

/**
 * 1500.7 becomes 1500, while a missing, negative or infinite time becomes 0 and can't spoil a sum.
 */
const wholeMs = (ms = 0) => (Number.isFinite(ms) && ms > 0 ? Math.floor(ms) : 0)

/**
 * Leaves one fact for each day, in ascending order: a server fact and a pending one for the same
 * day are added together.
 */
function sumByDay(facts: readonly DailyFact[]): DailyFact[] {
  const days = new Map<LearningDay, typeof NO_COUNTS>()
  for (const fact of facts) days.set(fact.day, addCounts(days.get(fact.day) ?? NO_COUNTS, fact))
  return [...days.keys()].sort().map((day) => ({ day, ...days.get(day) }))
}
