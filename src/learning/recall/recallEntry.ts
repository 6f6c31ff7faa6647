import { loadDailyStudyProgress, type DailyStudyProgress } from '@/learning/progress/dailyProgress'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { nextDayAsked, type LearningDay } from '@/learning/progress/learningDay'
import { learningPresentationMarker } from '@/learning/progress/presentationMarker'
import { asUuid } from '@/lib/ids/publicIds'
import { queryOwner } from '@/lib/query/accountSession'
import { loadPendingAnswers } from './recallAnswers'
import { recallPoolAhead, whenPoolMayBeGathered } from './recallPool'

/** What the feed needs to know before a review begins. */
export type RecallEntry = {
  /** Words that can be reviewed now. */
  available: number
  /** The UUIDs of words that were watched, and can be reviewed once the server has heard of it. */
  awaitedIds: readonly string[]
  /** The UUIDs of those words that were missed today. */
  missedTodayIds: readonly string[]
  invite: boolean
  day: LearningDay
  nextRefreshAt: number
}

export const recallEntryQuery = (userId: string, spaceId: string) => ({
  queryKey: [PROGRESS_READS.recallEntry, ...queryOwner(), userId, spaceId],
  networkMode: 'always' as const,
  meta: { refreshAt: nextDayAsked },
  // A round is counted against the words that could be reviewed when it began, however long a lost
  // connection takes its screens away.
  gcTime: Infinity,
  async queryFn({ signal }: { signal: AbortSignal }): Promise<RecallEntry> {
    const marker = invitationMarker(userId, spaceId)
    await whenPoolMayBeGathered()
    const { passedIds, watchedIds } = await loadPendingAnswers(spaceId)
    const [{ candidates }, progress, invitedOn] = await Promise.all([
      recallPoolAhead(spaceId, signal),
      loadDailyStudyProgress(spaceId),
      marker.read.get({ freshness: 'source-current' }),
    ])
    const open = new Set(
      candidates
        .filter(({ identityId }) => !passedIds.has(identityId))
        .map(({ identityId }) => asUuid('idn_', identityId)),
    )
    const asked = new Set(candidates.map(({ identityId }) => identityId))
    return {
      available: open.size,
      awaitedIds: [...watchedIds].flatMap((word) =>
        asked.has(word) ? [] : (asUuid('idn_', word) ?? []),
      ),
      missedTodayIds: progress.reviewedTodayIds.filter((word) => open.has(word)),
      invite: invitationEligible(progress, invitedOn),
      day: progress.day,
      nextRefreshAt: progress.nextRefreshAt,
    }
  },
})

/** A learner who has reached the day's goal is invited to review, once that day. */
export function invitationEligible(
  { count, target, day }: Pick<DailyStudyProgress, 'count' | 'target' | 'day'>,
  invitedOn: LearningDay,
): boolean {
  return target > 0 && count >= target && invitedOn !== day
}

export async function markRecallInvitation(userId: string, spaceId: string, day: LearningDay) {
  await invitationMarker(userId, spaceId).mark.prepare(day).commit()
}

const invitationMarker = (userId: string, spaceId: string) =>
  learningPresentationMarker(userId, spaceId, 'recall-goal-invitation')
