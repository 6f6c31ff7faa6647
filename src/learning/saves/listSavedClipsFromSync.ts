/*
 * Joins the saved clips with the quality reports and the stored clip materials to make one page
 * for display. The saves and reports are read together, the page is cut from what remains, and
 * only that page's materials are loaded. The guard runs again after each of these two waits,
 * before their results are used.
 */
import { t } from '@/i18n/translator'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { errorText } from '@/lib/errors/errorText'
import { asPublicId, asUuid, normalizeUuid } from '@/lib/ids/publicIds'
import { queryGuard } from '@/lib/query/accountSession'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { debugFail } from '@/lib/telemetry/debugLog'
import { refreshClipSaves } from './clipSaves'
import {
  clipDurationMs,
  clipPosterUrl,
  effectiveSupport,
  materialTexts,
  readMaterials,
  readySpace,
  SAVED_PAGE_SIZE,
} from './savedSources'

export type SavedClipItem = {
  /** A public id. */
  clipId: string
  targetText: string
  supportLanguage: string
  supportTranslation?: string
  durationMs: number
  posterUrl?: string
  savedAt: string
}

export type SavedClipPage = { items: SavedClipItem[]; nextOffset?: number }

/** One page of the saved clips, without those that the learner has reported. */
export async function listSavedClipsFromSync(
  spaceId: string,
  offset = 0,
  signal?: AbortSignal,
): Promise<SavedClipPage | null> {
  const guard = queryGuard(signal)
  guard()
  const space = asUuid('spc_', spaceId)
  // Null stands for a space id that can't be read. A space without saves gives a page with no
  // items instead.
  if (!space) return null
  await readySpace(spaceId)
  const [supportLanguage, saves, reports] = await Promise.all([
    effectiveSupport(space),
    refreshClipSaves(spaceId, signal),
    powerSyncDatabase.getAll<{ clip_id: string }>('SELECT clip_id FROM clip_quality_reports'),
  ])
  guard()
  const reported = new Set(reports.map((report) => report.clip_id))
  // Reports are taken out before the cut, so offsets count only clips that can be listed. Of 45
  // saves with 3 reported, 42 remain: the first page takes 40 and gives offset 40, the second
  // takes 2 and gives none.
  const listed = saves.filter(({ clipId }) => !reported.has(clipId))
  const page = listed.slice(offset, offset + SAVED_PAGE_SIZE)
  const clips = page.map(({ clipId }) => clipId)
  const materials = await loadMaterials(space, clips, signal)
  guard()
  const items = page.flatMap(({ clipId: clip, savedAt }) => {
    const clipId = asPublicId('clp_', clip)
    // A page may come out shorter through this, but the next offset still advances by the full
    // page size, so no save is skipped or repeated.
    if (!clipId) return []
    const material = materials.get(normalizeUuid(clip))
    return {
      clipId,
      ...(materialTexts(material) ?? { targetText: t('视频暂不可用') }),
      supportLanguage,
      durationMs: clipDurationMs(material),
      posterUrl: clipPosterUrl(material),
      savedAt,
    }
  })
  return {
    items,
    ...(listed.length > offset + SAVED_PAGE_SIZE && { nextOffset: offset + SAVED_PAGE_SIZE }),
  }
}

/** With something to show, what is missing is fetched behind the page, which is then read again. */
async function loadMaterials(space: string, clips: readonly string[], signal?: AbortSignal) {
  const stored = await readMaterials(space, clips)
  const fetching = ensureClipContent(space, clips, signal)
  // With nothing stored the caller waits, and a failed fetch reaches it. Otherwise the fetch runs
  // on alone and needs its own `catch`, or its failure would be an unhandled rejection.
  if (stored.size === 0) return fetching.then(() => readMaterials(space, clips))
  fetching.catch((error: unknown) =>
    debugFail('content', 'saved_clips_refresh_failed', { reason: errorText(error) }),
  )
  return stored
}
