import { pendingLearningEvents, saveLearningEvent } from '@/learning/progress/learningEvents'
import { asPublicId } from '@/lib/ids/publicIds'
import type { RecallItem } from './recallItem'
import type { RecallResponse } from './recallSession'

/** Queues an answer; a skip is none. A save that is tried again must bring the same event id. */
export async function recordRecallAnswer(
  spaceId: string,
  { task, card }: RecallItem,
  { recalled, at }: RecallResponse,
  eventId: string,
): Promise<void> {
  if (recalled === null) return
  await saveLearningEvent(spaceId, {
    eventId,
    identityId: card.identity.identityId,
    clipId: card.clip.clipId,
    contentProjectionDigest: task.contentProjectionDigest,
    resolution: {
      action: 'recall_meaning',
      taskId: task.id,
      assessmentKey: task.assessmentKey,
      displayedRevision: card.identity.revision,
      recalled,
    },
    reviewedAt: at,
  })
}

/**
 * The answers that the server doesn't have: how many for each word, and whose last one was right. And
 * the words of which it doesn't know that they were watched.
 */
export async function loadPendingAnswers(spaceId: string) {
  const attempts = new Map<string, number>()
  const passedIds = new Set<string>()
  const watchedIds = new Set<string>()
  for (const { identityId, resolution } of await pendingLearningEvents(spaceId).catch(() => [])) {
    const word = asPublicId('idn_', identityId)
    if (word && resolution.action === 'advance_no_question') watchedIds.add(word)
    if (!word || resolution.action !== 'recall_meaning') continue
    attempts.set(word, (attempts.get(word) ?? 0) + 1)
    if (resolution.recalled) passedIds.add(word)
    else passedIds.delete(word)
  }
  return { attempts, passedIds, watchedIds }
}
