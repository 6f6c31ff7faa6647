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
import type { CachedMaterialRow } from './installContent'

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

/** What is stored of a clip, as it is. Reading a material costs far more than comparing its text. */
export type StoredClip = { material?: string; head?: ClipVersionRow }

export const isSameClip = (a: StoredClip, b: StoredClip | undefined): boolean =>
  b !== undefined &&
  a.material === b.material &&
  a.head?.available === b.head?.available &&
  a.head?.resources === b.head?.resources

export const bodyOf = (clipId: string, { material }: StoredClip): StoredClipMaterial | undefined =>
  material ? withConfirmedPlaybackWindow(clipId, asRecord(parseJson(material))) : undefined

/** By the ids as the caller gave them. */
export async function loadStoredClips(
  spaceId: string,
  clipIds: readonly string[],
): Promise<Map<string, StoredClip>> {
  const space = requireSpaceUuid(spaceId)
  const clips = distinctUuids('clp_', clipIds)
  await initializeUserData()
  const [rows, versions] = await powerSyncDatabase.readTransaction(
    async (transaction) =>
      [
        await transaction.getAll<CachedMaterialRow>(
          `SELECT cached.clip_id, cached.material FROM cache_space_clip_materials AS cached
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

  const materials = new Map(rows.map(({ clip_id, material }) => [clip_id, material]))
  return new Map(
    clipIds.map((id) => {
      const clip = decodePublicUuid(id, 'clp_') ?? ''
      return [id, { material: materials.get(clip), head: versions.get(clip) }]
    }),
  )
}
