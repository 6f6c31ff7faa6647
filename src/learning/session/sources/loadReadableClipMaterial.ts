import type { StoredClipMaterial } from '@/learning/content/ClipMaterial'
import { withConfirmedPlaybackWindow } from '@/learning/content/confirmedPlaybackWindow'
import { asUuid, parseJson } from '@/lib/ids/publicIds'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { isRecord } from '@/lib/valueChecks'

/** Null when the clip isn't cached, or is withdrawn, outdated, reported or in another language. */
export async function loadReadableClipMaterial(
  spaceId: string,
  clipId: string,
): Promise<StoredClipMaterial | null> {
  const row = await powerSyncDatabase.getOptional<{ material: string }>(
    'SELECT material FROM readable_clip_materials WHERE space_id = ? AND clip_id = ?',
    [asUuid('spc_', spaceId), asUuid('clp_', clipId)],
  )
  const material = parseJson(row?.material)
  return isRecord(material) ? withConfirmedPlaybackWindow(clipId, material) : null
}
