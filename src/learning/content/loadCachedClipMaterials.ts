import { parseJson } from '@/lib/ids/publicIds'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { effectiveSupportLanguageSql } from '@/lib/replica/replicaViews'
import { LISTED } from '@/lib/replica/rowBatches'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { asRecord } from '@/lib/valueChecks'
import type { StoredClipMaterial } from './ClipMaterial'
import { loadClipVersions, type ClipVersionRow } from './clipVersions'
import { withConfirmedPlaybackWindow } from './confirmedPlaybackWindow'
import { distinctUuids, requireSpaceUuid } from './contentRequests'

/** Both by the ids as the caller gave them. A clip of which there is nothing is left out. */
export type CachedClipMaterials = {
  bodies: Map<string, StoredClipMaterial>
  heads: Map<string, ClipVersionRow>
}

/** What is cached in the learner's language, stale or not: the heads tell what can still be shown. */
export async function loadCachedClipMaterials(
  spaceId: string,
  clipIds: readonly string[],
): Promise<CachedClipMaterials> {
  const found: CachedClipMaterials = { bodies: new Map(), heads: new Map() }
  for (const [id, clip] of await loadStoredClips(spaceId, clipIds)) {
    const body = bodyOf(id, clip)
    if (body) found.bodies.set(id, body)
    if (clip.head) found.heads.set(id, clip.head)
  }
  return found
}

/** What is stored of a clip, as it is. */
export type StoredClip = { version: string; material?: string; head?: ClipVersionRow }

export const bodyOf = (clipId: string, { material }: StoredClip): StoredClipMaterial | undefined =>
  material ? withConfirmedPlaybackWindow(clipId, asRecord(parseJson(material))) : undefined

/** By the ids as the caller gave them. */
export const loadStoredClips = (
  spaceId: string,
  clipIds: readonly string[],
): Promise<Map<string, StoredClip>> => loadClips(spaceId, clipIds, 'cached.material')

/** The same without the materials, which are a hundred times as long. */
export const loadStoredVersions = (
  spaceId: string,
  clipIds: readonly string[],
): Promise<Map<string, StoredClip>> => loadClips(spaceId, clipIds, 'NULL')

/** Changes with the material. A trimmed clip changes only its window. */
const MATERIAL_VERSION = `json_array(cached.updated_at, length(cached.material), json_extract(
  cached.material, '$.contentProjectionDigest', '$.resourceVersions', '$.playbackStartMs', '$.playbackEndMs'))`

async function loadClips(
  spaceId: string,
  clipIds: readonly string[],
  material: 'cached.material' | 'NULL',
): Promise<Map<string, StoredClip>> {
  const space = requireSpaceUuid(spaceId)
  const clips = distinctUuids('clp_', clipIds)
  await initializeUserData()
  const [rows, heads] = await powerSyncDatabase.readTransaction(
    async (transaction) =>
      [
        await transaction.getAll<{ clip_id: string; version: string; material: string | null }>(
          `SELECT cached.clip_id, ${MATERIAL_VERSION} AS version, ${material} AS material
       FROM cache_space_clip_materials AS cached
       JOIN learning_spaces AS space ON space.id = cached.space_id
       JOIN account_preferences AS preferences ON preferences.user_id = space.user_id
       WHERE cached.space_id = ? AND cached.clip_id IN ${LISTED}
         AND cached.material ->> '$.transcript.supportLanguage'
           = ${effectiveSupportLanguageSql('preferences.support_language')}
       ORDER BY cached.updated_at`,
          [space, JSON.stringify(clips)],
        ),
        await loadClipVersions(transaction, clips),
      ] as const,
  )

  const stored = new Map(rows.map((row) => [row.clip_id, row]))
  return new Map(
    clipIds.map((id) => {
      const clip = decodePublicUuid(id, 'clp_') ?? ''
      const row = stored.get(clip)
      const head = heads.get(clip)
      const version = JSON.stringify([row?.version, head?.available, head?.resources])
      return [id, { version, material: row?.material ?? undefined, head }]
    }),
  )
}
