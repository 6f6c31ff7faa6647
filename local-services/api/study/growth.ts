import { resolveMemoryTier } from '../../../src/learning/recall/memoryTier.ts'
import type { Learning } from '../learning/learning.ts'
import type { Space } from '../learning/spaces.ts'
import { nextReviewOf, UNMET, type WordState, type WordStates } from '../learning/wordProgress.ts'
import { studyDays, sum } from './studyDays.ts'

const RECENT_DAYS = 30
const DAY_MS = 86_400_000

/** The long view of a space: memory tiers, what each day brought, and what the next will ask. */
export function growth(space: Space, learning: Learning) {
  const { calendar } = space
  const { today } = calendar
  const states = learning.progress.states(space)
  const events = learning.events.list(space)
  const lessons = learning.lessons.list(space)
  const days = studyDays(events, lessons, calendar)

  const tiers = tally([...states.values()].map(tierOf))
  const newWords = tally(
    [...states.values()].map(({ addedAt }) => addedAt && calendar.dayOf(addedAt)),
  )
  // Marking a word as known takes no study time.
  const otherDays = Object.keys(newWords).filter((day) => !days.some((each) => each.day === day))
  const dueDays = learning.books.studiedWords(space).map((id) => {
    const due = nextReviewOf(states.get(id) ?? UNMET)
    return due && (due < calendar.todayEnds ? today : calendar.dayOf(due))
  })
  const isRecent = (day: string) =>
    day <= today && Date.parse(today) - Date.parse(day) < RECENT_DAYS * DAY_MS

  return {
    today,
    timeZone: calendar.timeZone,
    nextRefreshAt: calendar.todayEnds,
    memory: { mastered: 0, solid: 0, consolidating: 0, fresh: 0, ...tiers },
    masteredToday: masteredToday(states, space),
    listeningTotalMs: sum(days.map((day) => day.listeningMs + day.lessonMs)),
    completedLessons: lessons.length,
    lessons30d: sum(days.map(({ day, lessons: count }) => (isRecent(day) ? count : 0))),
    watchedClips: new Set(events.flatMap(({ fact, clipId }) => (fact === 'watch' ? [clipId] : [])))
      .size,
    activeDaysAll: days.map(({ day }) => day),
    dailyFacts: [
      ...days.map((day) => ({
        day: day.day,
        studyMs: day.listeningMs + day.lessonMs,
        newWords: newWords[day.day] ?? 0,
        reviewedWords: day.recalled.size,
        completedLessons: day.lessons,
      })),
      ...otherDays.map((day) => ({ day, newWords: newWords[day] })),
    ],
    forecastByDay: tally(dueDays),
  }
}

export const masteredToday = (states: WordStates, { calendar }: Space): number =>
  [...states.values()].filter(({ masteredAt }) => calendar.isToday(masteredAt)).length

/** By memory tier. A word that was met stands on the first rung at least. */
const RUNGS = ['fresh', 'fresh', 'consolidating', 'solid', 'mastered'] as const

/** The rungs of the memory ladder that the recall screens draw. */
function tierOf({ status, card }: WordState) {
  if (status === 'pending') return undefined
  const { phase, scheduled_days: scheduledDays = 0, reps = 0 } = card ?? {}
  return RUNGS[resolveMemoryTier({ phase, scheduledDays, reps, manual: status === 'mastered' })]
}

function tally(names: readonly (string | null | undefined)[]): Record<string, number> {
  const counts: Record<string, number> = {}
  for (const name of names) if (name) counts[name] = (counts[name] ?? 0) + 1
  return counts
}
