/*
 * Works out today's plan from the listed words, the events that introduced words, and the daily
 * target. The events are first reduced to the earliest introduction of each word; one pass over
 * the words then tells unlearned ones from due ones and finds the next review. The moment comes in
 * as `now`, so that all the numbers of a plan refer to the same instant.
 */
import { INTRADAY_LEAD_MS, validDailyNewGoal } from './dailyGoals'
import { learningDay, withinLearningDay, type Instant, type LearningDay } from './learningDay'

/** How far the learner is with today's words. */
export type DailyPlan = {
  day: LearningDay
  target: number
  /** Words met for the first time today. */
  newCount: number
  /** Words to work on now. */
  dueCount: number
  remainingNew: number
  playableNew: number
  unlearnedCount: number
  nextReviewAt?: string
  complete: boolean
  allIntroduced: boolean
  introducedIdentityIds: readonly string[]
}

export type PlanReplica = { timeZone: string; items: readonly PlanItem[] }

export type PlanItem = { identityId: string; phase: string; dueAt?: string; dueQueue?: string }

export type PlanEvent = {
  identityId: string
  clipId: string
  reviewedAt: string
  reps: number
  completedWatch: boolean
}

export function dailyPlan(
  replica: PlanReplica,
  events: readonly PlanEvent[],
  target: number,
  now: Instant,
): DailyPlan {
  if (!validDailyNewGoal(target)) throw new Error('Invalid daily new target.')
  const { timeZone } = replica
  const time = new Date(now).getTime()

  const introductions = firstIntroductions(events)
  const isToday = withinLearningDay(timeZone, now)
  const newCount = [...introductions.values()].filter((at) => isToday(Date.parse(at))).length

  // In one pass: this runs every few seconds, over all the words that somebody has ever studied.
  const items = new Map<string, PlanItem>()
  // A word that is listed twice keeps its last state and is counted once.
  for (const item of replica.items) items.set(item.identityId, item)
  const introduced = [...introductions.keys()]
  let [unlearnedCount, dueCount] = [0, 0]
  let nextReviewAt: string | undefined
  for (const { identityId, phase, dueAt, dueQueue } of items.values()) {
    const isIntroduced = introductions.has(identityId)
    if (phase === 'new') {
      // Introduced on this device, and not yet scheduled by the server.
      if (isIntroduced) dueCount += 1
      else unlearnedCount += 1
      continue
    }
    // A scheduled word counts as introduced even if no event tells of it. The check keeps it from
    // being listed twice.
    if (!isIntroduced) introduced.push(identityId)
    if (!dueAt) continue
    const due = Date.parse(dueAt)
    // At 12:00, a word of the running session that is due at 12:20 counts already. It can still
    // become `nextReviewAt` below, which asks only whether its time is ahead.
    if (due <= time + (dueQueue === 'intraday_learning' ? INTRADAY_LEAD_MS : 0)) dueCount += 1
    // Compared as text, which follows time as long as the timestamps share one ISO format and
    // offset.
    if (due > time && (!nextReviewAt || dueAt < nextReviewAt)) nextReviewAt = dueAt
  }

  // Freezing is shallow, so the list of ids is frozen separately. With a target of 5 and 7 words
  // met, `remainingNew` is 0 rather than -2.
  return Object.freeze({
    day: learningDay(now, timeZone),
    target,
    newCount,
    dueCount,
    remainingNew: Math.max(0, target - newCount),
    playableNew: unlearnedCount,
    unlearnedCount,
    ...(nextReviewAt !== undefined && { nextReviewAt }),
    complete: newCount >= target && dueCount === 0,
    allIntroduced: items.size > 0 && unlearnedCount === 0,
    introducedIdentityIds: Object.freeze(introduced),
  })
}

/** When each word was met first. */
function firstIntroductions(events: readonly PlanEvent[]): Map<string, string> {
  const first = new Map<string, string>()
  for (const { identityId, reviewedAt, reps, completedWatch } of events) {
    // A clip left early counts at repetition 1 only; a higher number means that the word was met
    // before.
    if (!completedWatch && reps !== 1) continue
    const known = first.get(identityId)
    // The earliest moment wins in whatever order the events come, so watching yesterday's word
    // again doesn't make it new today.
    if (known === undefined || reviewedAt < known) first.set(identityId, reviewedAt)
  }
  return first
}
