import type { LockContext } from '@powersync/common'
import { cachePolicy } from '@/lib/query/cachePolicy'
import type { Stop } from '@/lib/state/stateScope'
import { decodePublicUuid } from './decodePublicUuid'
import { LISTED } from './rowBatches'

type ClipIds = () => readonly string[]

const inUse = new Set<ClipIds>()

/** Spares the materials of the clips that `clipIds` names whenever the cache is trimmed. */
export function keepClipMaterials(clipIds: ClipIds): Stop {
  inUse.add(clipIds)
  return () => void inUse.delete(clipIds)
}

/** Keeps the newest materials, of all spaces together, and those that are in use. */
export async function trimClipMaterials(
  store: Pick<LockContext, 'execute'>,
  justStored: readonly string[] = [],
): Promise<void> {
  const kept = [...inUse].flatMap((clipIds) => clipIds())
  const spared = [...justStored, ...kept].flatMap((id) => decodePublicUuid(id, 'clp_') ?? [])
  await store.execute(
    `DELETE FROM cache_space_clip_materials WHERE clip_id NOT IN ${LISTED} AND id NOT IN
      (SELECT id FROM cache_space_clip_materials ORDER BY updated_at DESC, id LIMIT ?)`,
    [JSON.stringify(spared), cachePolicy.materials.maxEntries],
  )
}
