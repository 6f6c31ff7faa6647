import { withConfirmedPlaybackWindow } from '@/learning/content/confirmedPlaybackWindow'
import { installFeedPage } from '@/learning/content/installContent'
import { learningVerticalPagination } from '@/learning/content/pagination'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { afterLastChange } from '@/learning/progress/feedState'
import type { IdentityState } from '@/learning/progress/identityState'
import { loadLearningReplica } from '@/learning/progress/learningReplica'
import type { FeedEntry } from '@/learning/session/FeedEntry'
import { isPlayable } from '@/learning/session/sources/loadFeedEntry'
import { requestFeedPage, type LearningFeedItem } from '@/learning/session/sources/requestFeedPage'
import { asPublicId } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { preparedRecallMaterial } from './recallItem'

/** The words that are due and can be asked, in the server's order, and their clips by identity id. */
export type RecallPool = {
  candidates: readonly IdentityState[]
  cards: Readonly<Record<string, readonly FeedEntry[]>>
}

export async function recallPool(spaceId: string, signal?: AbortSignal): Promise<RecallPool> {
  const assertCurrent = queryGuard(signal)
  const pool = await getSessionQueryClient().fetchQuery({
    queryKey: ['recall-pool', ...queryOwner(), spaceId],
    queryFn: (shared) => afterLastChange(() => loadPool(spaceId, shared.signal)),
  })
  assertCurrent()
  return pool
}

async function loadPool(spaceId: string, signal: AbortSignal): Promise<RecallPool> {
  const assertCurrent = queryGuard(signal)
  const replica = await loadLearningReplica(spaceId)
  assertCurrent()
  if (!replica) throw new Error('Learning state is unavailable.')

  const unasked = new Map(replica.items.map((word) => [word.identityId, word]))
  const entries: FeedEntry[] = []
  const limit = learningVerticalPagination.pageSize
  // Grows while it is walked. A cursor that comes a second time adds nothing, and ends the walk.
  const cursors = new Set<string | null>([null])
  for (const cursor of cursors) {
    const page = await requestFeedPage({ mode: 'recall', limit, cursor }, signal)
    assertCurrent()
    await installFeedPage(spaceId, page, signal)
    assertCurrent()
    for (const item of page.items) {
      const word = unasked.get(asPublicId('idn_', item.identityId) ?? '')
      const entry = word && askableEntry(word, item)
      if (!entry) continue
      entries.push(entry)
      unasked.delete(word.identityId)
    }
    if (page.nextCursor) cursors.add(page.nextCursor)
  }
  return {
    candidates: entries.map(({ identity }) => identity),
    cards: Object.fromEntries(entries.map((entry) => [entry.identity.identityId, [entry]])),
  }
}

function askableEntry(word: IdentityState, item: LearningFeedItem): FeedEntry | null {
  const stored = withConfirmedPlaybackWindow(item.clipId, item.material)
  const material = projectClipMaterial(item.clipId, stored, word.identityId, new Set())
  if (!material || !isPlayable(material)) return null
  const entry = {
    identity: { ...word, revision: item.cardRevision },
    clip: { clipId: material.clipId, material, playback: item.playback },
  }
  return preparedRecallMaterial(entry) && entry
}
