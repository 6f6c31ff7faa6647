/*
 * Reads the stored content, the learner's words and the daily plan for the feed. Each read is
 * keyed by its owner, space and inputs, so equal requests meet in one. For the daily plan a short
 * fingerprint stands in the key for the whole word list.
 */
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { loadStoredClips, loadStoredVersions } from '@/learning/content/loadCachedClipMaterials'
import { loadDailyPlan } from '@/learning/progress/dailyProgress'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { loadLearningReplica, type LearningReplica } from '@/learning/progress/learningReplica'
import { queryOwner } from '@/lib/query/accountSession'
import { requestQuery } from '@/lib/query/requestQuery'

// Callers that ask for the same thing at the same time share one read. No result is kept.

export const feedContentProjection = (spaceId: string, clipIds: readonly string[]) =>
  requestQuery(['feed-content-projection', ...queryOwner(), spaceId, [...clipIds].sort()], () =>
    loadStoredClips(spaceId, clipIds),
  )

/**
 * The ids are copied and sorted for the key alone, so the same clips in another order share the
 * read.
 */
export const feedContentVersions = (spaceId: string, clipIds: readonly string[]) =>
  requestQuery(['feed-content-versions', ...queryOwner(), spaceId, [...clipIds].sort()], () =>
    loadStoredVersions(spaceId, clipIds),
  )

/**
 * The work runs on the shared signal, not on the caller's own. It yields just true, so the content
 * has to be read separately.
 */
export const feedContentRecovery = (
  spaceId: string,
  clipIds: readonly string[],
  signal: AbortSignal,
) =>
  requestQuery(
    ['feed-content-recovery', ...queryOwner(), spaceId, [...clipIds].sort()],
    (shared) => ensureClipContent(spaceId, clipIds, shared).then(() => true),
    signal,
  )

export const feedReplica = (spaceId: string) =>
  requestQuery([PROGRESS_READS.feedReplica, ...queryOwner(), spaceId], () =>
    loadLearningReplica(spaceId),
  )

/**
 * A changed word, revision or time zone gives another key, and so a new plan.
 */
export const feedDailyPlan = (spaceId: string, replica: LearningReplica) =>
  requestQuery(
    ['feed-daily-plan', ...queryOwner(), spaceId, replica.timeZone, replicaFingerprint(replica)],
    () => loadDailyPlan(spaceId, replica),
  )

/** A short text that changes with the words and their revisions: two 32-bit hashes. */
export function replicaFingerprint({ items }: Pick<LearningReplica, 'items'>): string {
  let a = 2166136261
  let b = 2654435761
  const mix = (intoA: number, intoB: number) => {
    a = Math.imul(a ^ intoA, 16777619)
    b = Math.imul(b ^ intoB, 2246822507)
  }
  // The order of the words counts: the same items rearranged give another fingerprint.
  for (const { identityId, revision } of items) {
    for (let at = 0; at < identityId.length; at += 1) {
      const unit = identityId.charCodeAt(at)
      mix(unit, unit)
    }
    // The second hash takes the bits above the lowest 16, so revision 65536 enters it as 1 and
    // smaller ones as 0.
    mix(revision, revision >>> 16)
  }
  // The shift makes the hashes unsigned, so no minus sign appears in the text.
  return [items.length, (a >>> 0).toString(36), (b >>> 0).toString(36)].join(':')
}
