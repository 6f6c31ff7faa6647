// What the lists of saved clips and of saved words both need.
import { appEnvironment } from '@/config/appEnvironment'
import { hexDigest, normalizeUuid, offsetMs, parseJson } from '@/lib/ids/publicIds'
import { ensureAccountData, ensureSpaceData } from '@/lib/account-sync/accountSync'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { asRecord } from '@/lib/valueChecks'

export const SAVED_PAGE_SIZE = 40

export async function readySpace(spaceId: string): Promise<void> {
  await ensureAccountData()
  await ensureSpaceData(spaceId)
}

/** The language of the space's translations. Empty while the account has no preferences. */
export async function effectiveSupport(space: string): Promise<string> {
  const row = await powerSyncDatabase.getOptional<{ support_language: string | null }>(
    `SELECT support_language FROM account_preferences
     WHERE user_id = (SELECT user_id FROM learning_spaces WHERE id = ?)`,
    [space],
  )
  return row ? effectiveSupportLanguage(row.support_language) : ''
}

/** Undefined for a material without a subtitle. */
export function materialTexts(material: unknown) {
  const { targetText, supportTranslation } = asRecord(asRecord(material).transcript)
  if (typeof targetText !== 'string') return undefined
  return { targetText, ...(typeof supportTranslation === 'string' && { supportTranslation }) }
}

export function clipDurationMs(material: unknown): number {
  const { playbackStartMs, playbackEndMs } = asRecord(material)
  return Math.max(1, (offsetMs(playbackEndMs) ?? 0) - (offsetMs(playbackStartMs) ?? 0))
}

export function clipPosterUrl(material: unknown): string | undefined {
  const digest = hexDigest(asRecord(asRecord(material).poster).digest)
  return digest && `${appEnvironment.mediaWorkerBaseUrl}/v1/media/${digest}`
}

/** The materials that can be shown, by the UUIDs of their clips. */
export async function readMaterials(space: string, clips: readonly string[]) {
  const rows = await powerSyncDatabase.getAll<{ clip_id: string; material: string }>(
    `SELECT clip_id, material FROM readable_clip_materials
     WHERE space_id = ? AND clip_id IN (SELECT value FROM json_each(?))`,
    [space, JSON.stringify(clips)],
  )
  return new Map(rows.map((row) => [normalizeUuid(row.clip_id), parseJson(row.material)]))
}
