import { withSoundEntries } from '@/dictionary/store/dictionaryEntry'
import { batchesOf } from '@/lib/batchesOf'
import { errorText } from '@/lib/errors/errorText'
import { contentApi } from '@/lib/app-api/appApi'
import { parseJson } from '@/lib/ids/publicIds'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { LISTED } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { debugLog } from '@/lib/telemetry/debugLog'
import { asRecord, asText } from '@/lib/valueChecks'
import { loadClipVersions } from './clipVersions'
import {
  accountGuard,
  canUseCachedContent,
  distinctUuids,
  loadContentLanguages,
  requireSpaceUuid,
  single,
} from './contentRequests'
import { clipStampKey } from './contentStamps'
import { requireContentLanguage, type ContentRow } from './ContentTablesResponse'
import { save, type CachedMaterialRow } from './installContent'
import { japaneseAnalysisOf } from './japaneseAnalysis'

const CLIPS_PER_REQUEST = 40

/**
 * Fetches the materials that are missing or old. While the server is out of reach old ones will do,
 * but only if none is missing.
 */
export async function ensureClipContent(
  spaceId: string,
  clipIds: readonly string[],
  signal?: AbortSignal,
): Promise<void> {
  const guard = accountGuard(signal)
  const space = requireSpaceUuid(spaceId)
  const clips = distinctUuids('clp_', clipIds)
  const { targetLanguage, supportLanguage } = await loadContentLanguages(space)
  if (clips.length === 0) return

  const [versions, fresh] = await Promise.all([
    loadClipVersions(powerSyncDatabase, clips),
    loadFreshClips({ space, clips, supportLanguage }, /^ja(-|$)/i.test(targetLanguage)),
  ])
  guard()
  const wanted = clips.filter((clip) => versions.get(clip)?.available !== 0 && !fresh.has(clip))
  for (const batch of batchesOf(wanted, CLIPS_PER_REQUEST)) {
    guard()
    const request = { space, clips: batch, supportLanguage }
    await single(`clips:${space}:${batch}`, (shared) => refreshOrKeep(request, shared), signal)
  }
}

type Request = { space: string; clips: readonly string[]; supportLanguage: string }

async function loadFreshClips(request: Request, needsAnalysis: boolean): Promise<Set<string>> {
  const { space, clips, supportLanguage } = request
  const [readable, stamps] = await Promise.all([
    loadReadable(request),
    powerSyncDatabase.getAll<{ id: string }>(
      `SELECT id FROM content_cache_entries WHERE id IN ${LISTED} AND fetched_at > ?`,
      [
        JSON.stringify(clips.map((clip) => clipStampKey(space, clip))),
        Date.now() - cachePolicy.materials.freshMs,
      ],
    ),
  ])
  const stamped = new Set(stamps.map(({ id }) => id))
  const isFresh = (row: CachedMaterialRow) =>
    stamped.has(clipStampKey(space, row.clip_id)) &&
    transcriptOf(row).supportLanguage === supportLanguage &&
    (!needsAnalysis || hasAnalysis(row))
  return new Set(readable.filter(isFresh).map(({ clip_id }) => clip_id))
}

async function refreshOrKeep(request: Request, signal: AbortSignal): Promise<void> {
  try {
    await refresh(request, signal)
  } catch (error) {
    if (signal.aborted || !canUseCachedContent(error)) throw error
    const readable = new Set((await loadReadable(request)).map(({ clip_id }) => clip_id))
    if (!request.clips.every((clip) => readable.has(clip))) throw error
    debugLog('content', 'clips_cached', { outcome: 'swallowed', reason: errorText(error) })
  }
}

async function refresh(request: Request, signal: AbortSignal): Promise<void> {
  const { space, clips, supportLanguage } = request
  const guard = accountGuard(signal)
  const previousRows = await powerSyncDatabase.getAll<CachedMaterialRow>(
    `SELECT clip_id, material FROM cache_space_clip_materials
     WHERE space_id = ? AND clip_id IN ${LISTED}`,
    [space, JSON.stringify(clips)],
  )
  const answer = await contentApi.materials(space, { clipIds: clips, supportLanguage }, signal)
  requireContentLanguage(answer, supportLanguage)
  await save(withSoundEntries(answer), { stampKey: `clips:${space}`, space, guard, previousRows })
  const rows = answer.tables.cache_space_clip_materials ?? []
  debugLog('content', 'clip materials refreshed', {
    requestedCount: clips.length,
    returnedCount: rows.length,
    japaneseAnalysisCount: rows.filter(hasAnalysis).length,
  })
}

function loadReadable({ space, clips }: Request): Promise<CachedMaterialRow[]> {
  return powerSyncDatabase.getAll<CachedMaterialRow>(
    `SELECT clip_id, material FROM readable_clip_materials
     WHERE space_id = ? AND clip_id IN ${LISTED} AND material ->> '$.poster.digest' IS NOT NULL`,
    [space, JSON.stringify(clips)],
  )
}

const transcriptOf = ({ material }: ContentRow) =>
  asRecord(asRecord(parseJson(material)).transcript)

function hasAnalysis(row: ContentRow): boolean {
  const { japaneseAnalysis, targetText } = transcriptOf(row)
  return japaneseAnalysisOf(japaneseAnalysis, asText(targetText)) !== undefined
}
