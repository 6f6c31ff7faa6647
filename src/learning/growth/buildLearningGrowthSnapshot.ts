/*
 * Computes the figures of the growth view from a server payload or from input of the same kind.
 * toLearningGrowthSnapshot adapts the payload and hands it to buildLearningGrowthSnapshot, which
 * first merges active days and daily facts into one table. The heat map, the trend and the
 * activity counts are read from that table, while the forecast and the word total come straight
 * from the input. Days are compared as text, which works because they are written year first.
 */
import {
  learningDayEnd,
  shiftDay,
  startOfWeek,
  weekFrom,
  type Instant,
  type LearningDay,
} from '@/learning/progress/learningDay'
import { addCounts, NO_COUNTS, recentDays } from './dayCounts'
import { intensityForDay } from './intensityForDay'
import type { DailyFact, DayCounts, LearningGrowthPayload } from './LearningGrowthPayload'
import type {
  ForecastDay,
  GrowthBook,
  HeatmapDay,
  LearningGrowthSnapshot,
  TrendPoint,
} from './LearningGrowthSnapshot'

/**
 * Differs from the payload in that the refresh time is in milliseconds and a fact may say that the
 * day's goal was met.
 */
export type GrowthInput = Omit<
  LearningGrowthPayload,
  'timeZone' | 'listeningTotalMs' | 'dailyFacts' | 'nextRefreshAt'
> & {
  totalListeningMs: number
  dailyFacts: readonly (DailyFact & { completedGoal?: boolean })[]
  books: readonly GrowthBook[]
  nextRefreshAt: number
  weeksCount?: number
}

const HEATMAP_WEEKS = 12

export function toLearningGrowthSnapshot(
  { listeningTotalMs, timeZone, dailyFacts, nextRefreshAt, ...payload }: LearningGrowthPayload,
  now: Instant = Date.now(),
): LearningGrowthSnapshot {
  // Text that is no date gives NaN, and the end of the current learning day is used instead.
  const refreshAt = Date.parse(nextRefreshAt)
  return buildLearningGrowthSnapshot({
    ...payload,
    totalListeningMs: listeningTotalMs,
    dailyFacts: dailyFacts.map((fact) => ({ day: fact.day, ...addCounts(NO_COUNTS, fact) })),
    books: [],
    nextRefreshAt: Number.isNaN(refreshAt) ? learningDayEnd(timeZone, now) : refreshAt,
  })
}

export function buildLearningGrowthSnapshot(input: GrowthInput): LearningGrowthSnapshot {
  const { today, memory, weeksCount = HEATMAP_WEEKS } = input
  const table = dayTable(input)
  const dayOf = (day: LearningDay): HeatmapDay => {
    const record = table.get(day) ?? IDLE_DAY
    // The table has no day after today, so future days in the last week are idle with intensity 0.
    return { day, ...record, intensity: intensityForDay(record), future: day > today }
  }
  // For Wednesday 2026-09-09 the week starts on 09-06, and 11 weeks earlier is 2026-06-21.
  const firstDay = shiftDay(startOfWeek(today), -(weeksCount - 1) * 7)
  const heatmapWeeks = Array.from({ length: weeksCount }, (_, week) =>
    weekFrom(shiftDay(firstDay, week * 7)).map(dayOf),
  )
  const heatmapDays = heatmapWeeks.flat()
  // Always thirty days, whatever weeksCount says.
  const recent = recentDays(today).map(dayOf)
  const totalTrackedWords = memory.mastered + memory.solid + memory.consolidating + memory.fresh

  // A lessons30d of 0 from the server stands; only a missing one is replaced by the sum of the
  // days. activeDaysTotal also counts days older than the heat map.
  return {
    today,
    memory,
    masteredToday: Math.max(0, input.masteredToday ?? 0),
    totalTrackedWords,
    totalListeningMs: Math.max(0, input.totalListeningMs),
    heatmapWeeks,
    heatmapActiveDays: countActive(heatmapDays),
    heatmapTotalMs: total(heatmapDays, 'studyMs'),
    ...trendOf(recent, totalTrackedWords),
    ...forecastOf(input),
    completedLessons: input.completedLessons,
    watchedClips: input.watchedClips,
    activeDaysTotal: countActive([...table.keys()].map(dayOf)),
    activeDays30d: countActive(recent),
    lessons30d: Math.max(0, input.lessons30d ?? total(recent, 'completedLessons')),
    books: [...input.books],
    nextRefreshAt: input.nextRefreshAt,
  }
}

/**
 * Shared by all days without a record, so it must not be changed in place.
 */
const IDLE_DAY = { ...NO_COUNTS, completedGoal: false }

/** Holds no day after today: a device with a wrong clock may have reported some. */
function dayTable({ today, activeDaysAll, dailyFacts }: GrowthInput) {
  const table = new Map<LearningDay, typeof IDLE_DAY>()
  const activeDays: GrowthInput['dailyFacts'] = activeDaysAll.map((day) => ({
    day,
    completedGoal: true,
  }))
  // Entries for the same day add up, and one met goal is enough to mark it. The order of the
  // entries therefore doesn't matter.
  for (const fact of [...activeDays, ...dailyFacts]) {
    if (fact.day > today) continue
    const before = table.get(fact.day) ?? IDLE_DAY
    const completedGoal = before.completedGoal || fact.completedGoal === true
    table.set(fact.day, { ...addCounts(before, fact), completedGoal })
  }
  return table
}

/** Only today's total is known. The earlier ones follow from what each day added. */
function trendOf(days: readonly HeatmapDay[], totalTrackedWords: number) {
  const vocabAdded30d = total(days, 'newWords')
  // With 10 words tracked and 4 added, the line starts from 6. With 30 added it starts from 0
  // rather than -20, and so ends at 30.
  let totalWords = Math.max(0, totalTrackedWords - vocabAdded30d)
  const vocabTrend = days.map(({ day, newWords }): TrendPoint => {
    // Added before the point is made, so each point includes its own day. This needs the days in
    // ascending order.
    totalWords += newWords
    return { day, totalWords, dailyNew: newWords }
  })
  return { vocabTrend, vocabAdded30d }
}

function forecastOf({ today, forecastByDay }: GrowthInput) {
  const forecast = weekFrom(today).map((day): ForecastDay => ({
    day,
    dueCount: Math.max(0, forecastByDay[day] ?? 0),
    isToday: day === today,
  }))
  // The strict comparison keeps the earliest of equal days. Without a start value reduce needs a
  // filled list, which a week is.
  const peak = forecast.reduce((most, day) => (day.dueCount > most.dueCount ? day : most))
  return {
    forecast,
    forecastTotal7d: forecast.reduce((sum, { dueCount }) => sum + dueCount, 0),
    forecastPeakDay: peak.dueCount > 0 ? peak : null,
  }
}

/**
 * A day is active if it has any colour, so a few milliseconds of study are not enough.
 */
const countActive = (days: readonly HeatmapDay[]) =>
  days.filter(({ intensity }) => intensity > 0).length

const total = (days: readonly HeatmapDay[], count: keyof DayCounts) =>
  days.reduce((sum, day) => sum + day[count], 0)
