/*
 * Keeps the playback window that the server confirmed for a clip, in the session's query cache and
 * in the replica. `rememberPlaybackWindow` puts it in the query cache first, then records the
 * clip's versions and patches stored materials in one transaction. Readers lay the window over a
 * material with `withConfirmedPlaybackWindow`, and `predatesConfirmedWindow` tells which materials
 * are too old to store. Age is judged by the `clip` resource version throughout.
 */
import type { PlaybackWindow } from '@/lib/actions/playbackWindow'
import { errorText } from '@/lib/errors/errorText'
import { parseJson } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { resourceVersionsOf } from '@/lib/replica/resourceVersions'
import type { SqlWriter } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { debugFail } from '@/lib/telemetry/debugLog'
import { asNumber, asRecord, isRecord } from '@/lib/valueChecks'
import { loadClipVersions, recordClipVersions } from './clipVersions'

// A trimmed clip keeps its new window until materials arrive that were built with it.

export const playbackWindowKey = (clipUuid: string) => ['clip-window', ...queryOwner(), clipUuid]

/**
 * Undefined for an id that can't be decoded, as for a clip without a confirmed window.
 */
export function confirmedPlaybackWindow(clipId: string): PlaybackWindow | undefined {
  const clip = decodePublicUuid(clipId, 'clp_')
  return clip ? getSessionQueryClient().getQueryData(playbackWindowKey(clip)) : undefined
}

export function withConfirmedPlaybackWindow<Material>(
  clipId: string,
  material: Material,
): Material {
  const window = confirmedPlaybackWindow(clipId)
  return window ? withWindow(material, window) : material
}

/** Whether this material would bring back the window that the clip had before it was trimmed. */
export function predatesConfirmedWindow(clipId: string, material: unknown): boolean {
  // A missing version counts as 0, so without a confirmed window nothing predates it.
  return clipVersionOf(material) < clipVersionOf(confirmedPlaybackWindow(clipId))
}

export async function rememberPlaybackWindow(
  window: PlaybackWindow,
  guard: () => void = queryGuard(),
): Promise<void> {
  guard()
  if (predatesConfirmedWindow(window.clipId, window)) return // a late answer
  // The key takes `clipId` as it stands, while lookups decode theirs first, so a window must carry
  // the bare UUID. Being set before the write, the window holds for this session even if the write
  // fails.
  getSessionQueryClient().setQueryData(playbackWindowKey(window.clipId), window)
  try {
    await powerSyncDatabase.writeTransaction(async (transaction) => {
      guard()
      await recordWindow(transaction, window)
      await patchMaterials(transaction, window)
      // The guard can object only by throwing. Here that rolls back what the transaction has
      // written.
      guard()
    })
  } catch (error) {
    // Asked again so that an ended session is passed on as an error, and not logged as a failed
    // write.
    guard()
    debugFail('clip-window', 'confirmed cache write failed', { reason: errorText(error) })
  }
  guard()
}

async function recordWindow(store: SqlWriter, window: PlaybackWindow): Promise<void> {
  const { clipId: id, notificationRevision: revision } = window
  const known = await loadClipVersions(store, [id])
  const stored = known.get(id)
  // `withNews` takes over availability without comparing revisions, so that is settled here: a
  // clip withdrawn at revision 7 stays withdrawn when a window of revision 6 comes in.
  const available = stored && stored.revision > revision ? stored.available === 1 : window.available
  const resources = resourceVersionsOf(window.resourceVersions)
  await recordClipVersions(store, known, [{ id, revision, available, resources }])
}

async function patchMaterials(store: SqlWriter, window: PlaybackWindow): Promise<void> {
  const rows = await store.getAll<{ id: string; material: string }>(
    'SELECT id, material FROM cache_space_clip_materials WHERE clip_id = ?',
    [window.clipId],
  )
  for (const row of rows) {
    const material = JSON.stringify(withWindow(parseJson(row.material), window))
    // Unchanged text isn't written.
    if (material === row.material) continue
    await store.execute('UPDATE cache_space_clip_materials SET material = ? WHERE id = ?', [
      material,
      row.id,
    ])
  }
}

function withWindow<Material>(material: Material, window: PlaybackWindow): Material {
  // The times belong to one media file, so a material with another digest is left as it is.
  if (!isRecord(material) || material.mediaDigest !== window.mediaDigest) return material
  const clip = clipVersionOf(window)
  // A newer material brings its own window. At equal versions the confirmed one is laid over it.
  if (clipVersionOf(material) > clip) return material
  // `|| 0` keeps a revision that isn't a number from turning the maximum into NaN.
  return {
    ...material,
    playbackStartMs: window.startMs,
    playbackEndMs: window.endMs,
    notificationRevision: Math.max(
      asNumber(material.notificationRevision) || 0,
      window.notificationRevision,
    ),
    resourceVersions: { ...resourceVersionsOf(material.resourceVersions), clip },
  }
}

/** The clip's version that a material or a window was made for. */
const clipVersionOf = (value: unknown): number =>
  resourceVersionsOf(asRecord(value).resourceVersions).clip ?? 0
