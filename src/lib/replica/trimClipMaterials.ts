import type { LockContext } from '@powersync/common'
import { cachePolicy } from '@/lib/query/cachePolicy'

/** Keeps the newest materials, of all spaces together. */
export async function trimClipMaterials(store: Pick<LockContext, 'execute'>): Promise<void> {
  await store.execute(
    `DELETE FROM cache_space_clip_materials WHERE id NOT IN
      (SELECT id FROM cache_space_clip_materials ORDER BY updated_at DESC, id LIMIT ?)`,
    [cachePolicy.materials.maxEntries],
  )
}
