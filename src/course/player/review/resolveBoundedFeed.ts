import { loadLearningReplica, type LearningReplica } from '@/learning/progress/learningReplica'
import type { FeedClip, FeedEntry } from '@/learning/session/FeedEntry'
import { FeedUnavailableError, loadFeedEntry } from '@/learning/session/sources/loadFeedEntry'
import { asPublicId } from '@/lib/ids/publicIds'
import type { LessonReviewItem } from './lessonReviewItems'

export type BoundedFeed = { replica: LearningReplica; pages: readonly BoundedFeedPage[] }

/** Its id is its item's. `enrolled`: the word is one that the learner is learning. */
export type BoundedFeedPage =
  { kind: 'text'; id: string } | { kind: 'clips'; id: string; card: FeedEntry; enrolled: boolean }

/** A page for each item: its clips where it has any. A network failure is not taken for "none". */
export async function resolveBoundedFeed(
  spaceId: string,
  items: readonly LessonReviewItem[],
  signal: AbortSignal,
): Promise<BoundedFeed> {
  const replica = await loadLearningReplica(spaceId)
  if (!replica) throw new Error('Learning replica is unavailable.')
  const enrolled = new Set(replica.items.map(({ identityId }) => identityId))

  const pageOf = async ({ id, ...item }: LessonReviewItem): Promise<BoundedFeedPage> => {
    const identityId = asPublicId('idn_', item.identityId)
    if (!identityId) return { kind: 'text', id }
    try {
      const card = await loadFeedEntry(spaceId, { identityId }, replica, signal)
      return { kind: 'clips', id, card, enrolled: enrolled.has(identityId) }
    } catch (error) {
      if (error instanceof FeedUnavailableError) return { kind: 'text', id }
      throw error
    }
  }
  const pages = items.map(pageOf)
  // After a failure the learner may retry at once, and would join requests that are still to fail.
  await Promise.allSettled(pages)
  return { replica, pages: await Promise.all(pages) }
}

/** The entry's own clip first. */
export function boundedClipOrder({ clip, clips = [] }: FeedEntry): FeedClip[] {
  return [clip, ...clips.filter(({ clipId }) => clipId !== clip.clipId)]
}
