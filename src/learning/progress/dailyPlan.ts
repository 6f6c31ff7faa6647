import { validDailyNewGoal } from './dailyGoals'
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

// A word of the running session is asked a little early, so that the session needn't wait for it.
const INTRADAY_LEAD_MS = 20 * 60_000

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

  const items = [...new Map(replica.items.map((item) => [item.identityId, item])).values()]
  const scheduled = items.filter(({ phase }) => phase !== 'new')
  const introduced = new Set([
    ...introductions.keys(),
    ...scheduled.map(({ identityId }) => identityId),
  ])
  const unlearnedCount = items.filter(({ identityId }) => !introduced.has(identityId)).length

  const dueCount = items.filter((item) =>
    // Introduced on this device, and not yet scheduled by the server.
    item.phase === 'new' ? introduced.has(item.identityId) : isDue(item, time),
  ).length
  const nextReviewAt = scheduled
    .flatMap(({ dueAt }) => (dueAt && Date.parse(dueAt) > time ? [dueAt] : []))
    .sort()[0]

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
    allIntroduced: items.length > 0 && unlearnedCount === 0,
    introducedIdentityIds: Object.freeze([...introduced]),
  })
}

/** When each word was met first. */
function firstIntroductions(events: readonly PlanEvent[]): Map<string, string> {
  const first = new Map<string, string>()
  for (const { identityId, reviewedAt, reps, completedWatch } of events) {
    if (!completedWatch && reps !== 1) continue
    const known = first.get(identityId)
    if (known === undefined || reviewedAt < known) first.set(identityId, reviewedAt)
  }
  return first
}

function isDue({ dueAt, dueQueue }: PlanItem, now: number): boolean {
  const lead = dueQueue === 'intraday_learning' ? INTRADAY_LEAD_MS : 0
  return dueAt !== undefined && Date.parse(dueAt) <= now + lead
}
