/*
 * Defines the query for the saved clips of one space. It reads them from the synced data, gets a
 * single access token if at least one has a poster, and maps each clip to a title, a readable day
 * and what a poster request needs. Without a token in that case the whole read fails.
 */
import { formatDate, t } from '@/i18n/translator'
import { listSavedClipsFromSync } from '@/learning/saves/listSavedClipsFromSync'
import { getAccessToken } from '@/lib/http/accessTokens'
import { replicaQuery } from '@/lib/query/reads'
import { isTime } from '@/lib/valueChecks'

export type ProfileClipItem = {
  /** A public id. */
  id: string
  title: string
  /** When it was saved. Empty if that can't be read. */
  detail: string
  posterUrl?: string
  /**
   * One object is shared by all items of a read. SavedTile compares it by identity to notice a
   * newer token.
   */
  posterHeaders?: Record<string, string>
}

const TABLES = [
  'clip_saves',
  'clip_quality_reports',
  'local_clip_versions',
  'cache_space_clip_materials',
  'account_preferences',
  'learning_spaces',
]

/** The newest saved clips, with what it takes to fetch their posters. */
export const profileClipsQuery = (spaceId: string) =>
  replicaQuery(['profile-clips', spaceId], TABLES, async (signal): Promise<ProfileClipItem[]> => {
    const clips = (await listSavedClipsFromSync(spaceId, 0, signal))?.items ?? []
    const hasPosters = clips.some(({ posterUrl }) => posterUrl)
    // Without posters no token is asked for, so such a list can't fail for lack of one.
    const posterHeaders = hasPosters ? await authorization(signal) : undefined
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions()
    return clips.map(({ clipId, targetText, savedAt, posterUrl }) => ({
      id: clipId,
      title: targetText,
      detail: isTime(savedAt) ? formatDate(Date.parse(savedAt), { timeZone }) : '',
      posterUrl,
      posterHeaders,
    }))
  })

async function authorization(signal: AbortSignal) {
  const token = await getAccessToken({ signal })
  if (!token) throw new Error(t('无法加载收藏，请重试。'))
  return { Authorization: `Bearer ${token}` }
}
