import { useMemo } from 'react'
import { asPublicId } from '@/lib/ids/publicIds'
import { queryOwner } from '@/lib/query/accountSession'
import { createQueryRead, type ReadContract } from '@/lib/query/reads'
import { useRead } from '@/lib/state/screenBindings'
import { readAccountCourseRecords } from './courseProgressQueries'
import { dailyReviewCount, dailyWordCount, type ReviewRow } from './dailyCounts'
import { dailyPlan, type DailyPlan, type PlanEvent, type PlanReplica } from './dailyPlan'
import { readFeedState, WORD_TABLES, type FeedState } from './feedState'
import { PROGRESS_READS } from './invalidateReads'
import { learningDayEnd, nextDayAsked, type Instant, type LearningDay } from './learningDay'
import { pendingLearningEvents } from './learningEvents'
import { projectStreak, type StreakProjection } from './projectStreak'
import {
  pendingDailyNewTarget,
  pendingDailyReviewCap,
  resolveDailyReviewCap,
} from './studyPlanSync'
import { summarizeStudyTime, type StudyTimeSummary } from './studyTime'
import { withLearningEvents } from './withLearningEvents'

// These loads read the queues first and the feed state after them. What is confirmed in between is
// then seen twice, which counts once; the other way round it would not be seen at all.

/** Today's numbers, with what the learner did a moment ago. */
export type DailyStudyProgress = {
  day: LearningDay
  /** Words met for the first time. */
  count: number
  target: number
  /** Words of the chosen books that the learner has neither met nor marked as known. */
  newWordsLeft: number
  reviewCount: number
  /** UUIDs, in the order of their first review. */
  reviewedTodayIds: readonly string[]
  /** Null stands for no cap. */
  reviewCap: number | null
  nextRefreshAt: number
}

export type Streak = StreakProjection & { nextRefreshAt: number }

export function useDailyStudyProgress(
  user: string | null | undefined,
  space: string | null | undefined,
  active = true,
): DailyStudyProgress | null {
  const read = useMemo(
    () => (user && space ? dailyStudyProgressRead(user, space) : null),
    [user, space],
  )
  return useRead(read, { active }).data?.value ?? null
}

export function dailyStudyProgressRead(
  user: string,
  space: string,
): ReadContract<DailyStudyProgress> {
  return createQueryRead(
    {
      queryKey: [PROGRESS_READS.dailyProgress, ...queryOwner(), user, space],
      queryFn: () => loadDailyStudyProgress(space),
      staleTime: Infinity,
      networkMode: 'always',
      meta: {
        tables: WORD_TABLES,
        refreshAt: nextDayAsked,
        languageIndependent: true,
      },
    },
    'local',
  )
}

export async function loadDailyStudyProgress(
  space: string,
  now: Instant = Date.now(),
): Promise<DailyStudyProgress> {
  const [events, pendingTarget, pendingCap] = await Promise.all([
    pendingLearningEvents(space),
    pendingDailyNewTarget(space),
    pendingDailyReviewCap(),
  ])
  const state = await readFeedState(space)
  const { introduced, recalls } = withLearningEvents(state, events)
  const reviews = dailyReviewCount(recalls, state.timeZone, now)
  return {
    ...dailyWordCount(introduced, state.timeZone, now),
    target: pendingTarget ?? state.dailyNewTarget,
    newWordsLeft: newWordsLeft(state, introduced),
    reviewCount: reviews.count,
    reviewedTodayIds: reviews.reviewedIds,
    reviewCap: resolveDailyReviewCap(pendingCap, state.dailyReviewCap),
    nextRefreshAt: learningDayEnd(state.timeZone, now),
  }
}

function newWordsLeft(
  { identities, masteredIds, knownIdentityIds }: FeedState,
  introduced: readonly ReviewRow[],
): number {
  const met = introduced.map(({ identity_id }) => identity_id)
  const notNew = new Set([...met, ...masteredIds, ...knownIdentityIds])
  return identities.filter(({ identity_id }) => !notNew.has(identity_id)).length
}

export async function loadDailyPlan(
  space: string,
  replica: PlanReplica,
  now: Instant = Date.now(),
): Promise<DailyPlan> {
  const [events, pendingTarget] = await Promise.all([
    pendingLearningEvents(space).catch(() => []),
    pendingDailyNewTarget(space).catch(() => undefined),
  ])
  const state = await readFeedState(space)
  const introductions = withLearningEvents(state, events)
    .introduced.map(planEventOf)
    .filter((event) => event !== null)
  return dailyPlan(replica, introductions, pendingTarget ?? state.dailyNewTarget, now)
}

// The plan is worked out every few seconds, from thousands of rows that were there the last time.
const planEvents = new WeakMap<ReviewRow, PlanEvent>()

function planEventOf(row: ReviewRow): PlanEvent | null {
  const known = planEvents.get(row)
  if (known) return known
  const identityId = asPublicId('idn_', row.identity_id)
  if (!identityId) return null
  const event = {
    identityId,
    clipId: '',
    reviewedAt: row.reviewed_at,
    reps: 0,
    completedWatch: true,
  }
  planEvents.set(row, event)
  return event
}

export async function loadDailyNewTarget(space: string): Promise<number> {
  const pending = await pendingDailyNewTarget(space).catch(() => undefined)
  const state = await readFeedState(space)
  return pending ?? state.dailyNewTarget
}

export async function loadStreak(space: string): Promise<Streak> {
  const { count, target } = await loadDailyStudyProgress(space)
  const { streak, timeZone } = await readFeedState(space)
  const now = Date.now()
  // The learner has reached the day's goal before the server has heard of its last word.
  const days = target > 0 && count >= target ? [...streak, new Date(now).toISOString()] : streak
  return { ...projectStreak(days, timeZone, now), nextRefreshAt: learningDayEnd(timeZone, now) }
}

export async function loadListening(
  accountId: string,
  space: string,
  now: Instant = Date.now(),
): Promise<StudyTimeSummary> {
  const [{ listening, listeningTotalMs, timeZone }, records] = await Promise.all([
    readFeedState(space),
    readAccountCourseRecords(`${accountId}:${space}`),
  ])
  const summary = summarizeStudyTime(listening, records, timeZone, now)
  const videoMs = typeof listeningTotalMs === 'number' ? listeningTotalMs : null
  return { ...summary, videoMs, totalMs: videoMs === null ? null : videoMs + summary.courseMs }
}
