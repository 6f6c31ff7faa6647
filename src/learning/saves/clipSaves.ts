/*
 * Reads and changes the saved clips of a space. Reads go through one snapshot query per space, and
 * changes go out as favorite commands. A change first consults the snapshot, to skip a command
 * that would alter nothing and to give a removal the row it has to delete.
 */
import { currentAccountId } from '@/lib/http/accessTokens'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { replicaQuery } from '@/lib/query/reads'
import type { AccountSnapshotEntry } from '@/lib/query/webAccountSnapshot'
import { isTime } from '@/lib/valueChecks'
import { favoriteClip } from './clipFavoriteCommand'
import {
  CLIP_SAVES_STALE_MS,
  CLIP_SAVES_TABLE,
  clipSavesKey,
  clipSavesSnapshot,
} from './clipSavesSnapshot'
import type { ClipSaveEntry } from './clipSavesSnapshot'

/** The saved clips, newest first. The server is waited for only when the device knows nothing. */
export async function refreshClipSaves(
  spaceId: string,
  signal?: AbortSignal,
): Promise<readonly ClipSaveEntry[]> {
  const space = asUuid('spc_', spaceId)
  if (!space || !currentAccountId()) throw new Error('Invalid favorite scope.')
  const { items } = await clipSavesSnapshot(space).read(getSessionQueryClient(), signal)
  return items
}

export async function readClipSaved(
  spaceId: string,
  clipId: string,
  signal?: AbortSignal,
): Promise<boolean> {
  return (await loadSave(spaceId, asUuid('clp_', clipId), signal)) !== undefined
}

/** Resolves with `saved` once the replica has the change. */
export async function setClipSaved(
  spaceId: string,
  clipId: string,
  saved: boolean,
): Promise<boolean> {
  const [space, clip] = [asUuid('spc_', spaceId), asUuid('clp_', clipId)]
  if (!space || !clip) throw new Error('Invalid favorite identity.')
  // Taken before the first wait and called after the last one, ahead of the command. Keep the
  // reads between the two.
  const guard = queryGuard()
  // Has to be read before loadSave, which may itself fill the snapshot.
  const wasHeld = snapshotQuery(space)?.state.data !== undefined
  // A save with no list held skips the read, so it need not wait for the server. The command looks
  // for a row on its own.
  let entry = wasHeld || !saved ? await loadSave(space, clip) : undefined
  if (!saved && !entry) entry = await loadSaveOnServer(space, clip)
  guard()
  if (wasHeld && saved === (entry !== undefined)) return saved
  const at = new Date().toISOString()
  // The command's decoder refuses an invalid time, so `at` stands in and the removal can still go
  // through.
  const existing = entry && { id: entry.id, savedAt: isTime(entry.savedAt) ? entry.savedAt : at }
  return favoriteClip({ spaceId, clipId, saved, at, existing })
}

/** Keeps the list fresh for as long as it is observed. */
export const clipSavesRefreshQuery = (spaceId: string) => ({
  ...replicaQuery([], [CLIP_SAVES_TABLE], async (signal) => {
    await refreshClipSaves(spaceId, signal)
    // Marks a finished refresh; the list itself stays in the snapshot query.
    return true
  }),
  queryKey: ['clip-saves-refresh', ...queryOwner(), spaceId],
  staleTime: CLIP_SAVES_STALE_MS,
})

async function loadSave(spaceId: string, clip: string | null, signal?: AbortSignal) {
  return (await refreshClipSaves(spaceId, signal)).find(({ clipId }) => clipId === clip)
}

/** Until the server's first list is here, a save made elsewhere may be unknown, and would outlive its removal. */
async function loadSaveOnServer(space: string, clip: string) {
  const query = snapshotQuery(space)
  // A failed fetch is ignored, and the answer then comes from what the device knows.
  if (query?.state.data?.confirmedThrough === null) await query.promise?.catch(() => {})
  return loadSave(space, clip)
}

/**
 * Looks in the cache without starting a fetch; undefined when the space has no snapshot query yet.
 */
const snapshotQuery = (space: string) =>
  getSessionQueryClient()
    .getQueryCache()
    .find<AccountSnapshotEntry<unknown>>({ queryKey: clipSavesKey(space) })
