import { loadDailyStudyProgress } from '@/learning/progress/dailyProgress'
import { queryGuard } from '@/lib/query/accountSession'
import { crypto } from '@/platform/crypto'
import { loadPendingAnswers } from './recallAnswers'
import { reconcileRecallCheckpoint } from './recallCheckpoint'
import {
  clearRecallCheckpoint,
  readRecallCheckpoint,
  readRoundResults,
} from './recallCheckpointStore'
import { buildRecallItem, type RecallItem } from './recallItem'
import { recallPool } from './recallPool'
import type { RecallSession } from './recallSession'

/** Today's unfinished session, whatever its size, or else a new one of at most `limit` words. */
export async function prepareRecallSession(
  spaceId: string,
  signal: AbortSignal,
  limit: number | null,
): Promise<RecallSession> {
  const assertCurrent = queryGuard(signal)
  // An answer that is confirmed between the two is then known from the pool as well.
  const { attempts, passedIds } = await loadPendingAnswers(spaceId)
  const [pool, { day }, checkpoint] = await Promise.all([
    recallPool(spaceId, signal),
    loadDailyStudyProgress(spaceId),
    readRecallCheckpoint(spaceId, signal),
  ])
  assertCurrent()

  const buildItems = async (words: Iterable<string>, most = Infinity) => {
    const items: RecallItem[] = []
    for (const word of words) {
      if (items.length >= most) break
      assertCurrent()
      const item = await buildRecallItem(pool.cards[word] ?? [], attempts.get(word) ?? 0)
      if (item) items.push(item)
    }
    return items
  }
  const beginning = { day, responses: [], index: 0, revealed: false }
  const candidateIds = new Set(pool.candidates.map(({ identityId }) => identityId))

  const resumable = reconcileRecallCheckpoint(checkpoint, { candidateIds, passedIds, day })
  if (resumable) {
    const { sessionId: id, orderedIds, priorOutcomes } = resumable
    const items = await buildItems(orderedIds)
    const priorResults = await readRoundResults(spaceId, id, signal)
    assertCurrent()
    if (items.length > 0) return { ...beginning, id, items, priorOutcomes, priorResults }
  }
  if (checkpoint) void clearRecallCheckpoint(spaceId)
  const open = [...candidateIds].filter((word) => !passedIds.has(word))
  const items = await buildItems(open, limit !== null && limit > 0 ? limit : Infinity)
  return { ...beginning, id: crypto.randomUuid(), items }
}
