import type { SqlWriter } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { contentInvalidated, requireSpaceUuid } from './contentRequests'
import { CLIP_STAMPS } from './contentStamps'

/** Gives up the cached materials of one space or of all, and the requests that are under way. */
export async function invalidateContent(spaceId?: string, materials = true): Promise<void> {
  contentInvalidated()
  await powerSyncDatabase.writeTransaction((transaction) =>
    clearTranslatedContent(transaction, spaceId, materials),
  )
}

/** With `materials` false they stay readable, and only count as old. */
export async function clearTranslatedContent(
  transaction: SqlWriter,
  spaceId?: string,
  materials = true,
): Promise<void> {
  if (materials) {
    await transaction.execute(
      'DELETE FROM cache_space_clip_materials WHERE space_id IS coalesce(?, space_id)',
      [spaceId === undefined ? null : requireSpaceUuid(spaceId)],
    )
  }
  await transaction.execute(`DELETE FROM content_cache_entries WHERE ${CLIP_STAMPS}`)
}
