/*
 * Merges two views of a space's saved clips: a base list, read from the server or from the local
 * replica, and the favorite commands this device has applied but that list may lack. Both reads
 * yield the same entry shape, and the commands become row changes keyed by clip. `merge` lays
 * those changes over a list and restores its order, so a save or removal made here shows before
 * the server's list has it.
 */
import { feedReadCatalog } from '@/learning/session/sources/feedReadCatalog'
import { currentAccountId } from '@/lib/http/accessTokens'
import { appApi } from '@/lib/app-api/appApi'
import { requireNetwork } from '@/lib/errors/requestErrors'
import { queryOwner } from '@/lib/query/accountSession'
import { webAccountSnapshot } from '@/lib/query/webAccountSnapshot'
import type { OverlayRow } from '@/lib/query/webAccountSnapshot'
import { ensureSpaceData } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { normalizeUuid } from '@/lib/ids/publicIds'
import { asRecord, isFilled } from '@/lib/valueChecks'
import { CLIP_FAVORITE, clipFavoritesKey, clipSaveRowId } from './clipFavoriteCommand'
import type { ClipFavorite } from './clipFavoriteCommand'

/** Space and clip are UUIDs. */
export type ClipSaveEntry = { id: string; spaceId: string; clipId: string; savedAt: string }

type ClipSaves = { items: readonly ClipSaveEntry[] }

export const CLIP_SAVES_TABLE = 'clip_saves'
export const CLIP_SAVES_STALE_MS = feedReadCatalog.listClipSaves.resource.staleTime

export const clipSavesKey = (space: string) => ['clip-saves-snapshot', ...queryOwner(), space]

/** The server's list of a space's saved clips, with what it can't know yet of this device. */
export const clipSavesSnapshot = (space: string) =>
  webAccountSnapshot<ClipSaves, ClipSaves>({
    key: clipSavesKey(space),
    scope: space,
    tables: [CLIP_SAVES_TABLE],
    projectionTables: [CLIP_SAVES_TABLE],
    staleTime: CLIP_SAVES_STALE_MS,
    // The previous etag goes along, so the server may answer without a list. An answer with no
    // `items` array then means that nothing changed: the old value stays, and so does its etag
    // unless a new one came. If no etag was sent, there is nothing to fall back on and the load
    // fails.
    async load(signal, previous) {
      requireNetwork()
      const { value, etag } = await appApi.listClipSaves(space, signal, previous?.etag)
      const { items } = asRecord(value)
      // An empty array is a real answer and replaces the previous list. Malformed entries are
      // dropped one by one, so a single bad one doesn't lose the rest.
      if (Array.isArray(items)) return { value: { items: items.filter(isEntry) }, etag }
      if (!previous?.etag) throw new Error('Favorites returned 304 without a cached snapshot.')
      return { value: previous.value, etag: etag ?? previous.etag }
    },
    async readLocal() {
      await ensureSpaceData(space)
      const items = await powerSyncDatabase.getAll<ClipSaveEntry>(
        `SELECT id, space_id AS spaceId, clip_id AS clipId, saved_at AS savedAt FROM clip_saves
         WHERE space_id = ? ORDER BY saved_at DESC, id DESC`,
        [space],
      )
      return { items }
    },
    readOverlay: (_scope, _value, readStartedAt) => loadPendingFavorites(space, readStartedAt),
    project: ({ items }, changes) => ({ items: merge(space, items, changes) }),
  })

function isEntry(item: unknown): item is ClipSaveEntry {
  const { id, clipId, savedAt } = asRecord(item)
  return isFilled(id) && normalizeUuid(clipId) !== null && typeof savedAt === 'string'
}

/** Applied here, not refused, and not confirmed before the list was asked for. */
async function loadPendingFavorites(space: string, readStartedAt: string): Promise<OverlayRow[]> {
  // `IS NOT 'none'` also holds for null, so a command without a replication error counts as
  // pending. A confirmed one stays while the list may predate it: with a read begun at 10:00:05, a
  // confirmation at 10:00:07 is kept and one at 10:00:03 is left out. Position order matters,
  // because `merge` lets later commands act on the result of earlier ones.
  const rows = await powerSyncDatabase.getAll<{ payload: string }>(
    `SELECT payload FROM local_state_commands
     WHERE owner = ? AND operation = ? AND ordering_key = ?
       AND applied_at IS NOT NULL AND rejected_at IS NULL
       AND (confirmed_at IS NULL AND json_extract(replication_error, '$.recovery') IS NOT 'none'
         OR julianday(confirmed_at) >= julianday(?))
     ORDER BY position, id`,
    [currentAccountId(), CLIP_FAVORITE, clipFavoritesKey(space), readStartedAt],
  )
  return rows.map(({ payload }) => {
    const { clipId, saved, at } = JSON.parse(payload) as ClipFavorite
    return {
      table: CLIP_SAVES_TABLE,
      op: saved ? 'PUT' : 'DELETE',
      id: clipSaveRowId(space, clipId),
      opData: { clip_id: clipId, saved_at: at },
    }
  })
}

function merge(spaceId: string, items: ClipSaves['items'], changes: readonly OverlayRow[]) {
  const byClip = new Map(items.map((entry) => [entry.clipId, entry]))
  for (const { op, id, opData } of changes) {
    const [clipId, savedAt] = [String(opData?.clip_id), String(opData?.saved_at)]
    // A listed clip keeps its own id and time when a save for it is still pending. After a removal
    // the clip is gone from the map, so save, remove, save ends with the time of the last save.
    if (op === 'DELETE') byClip.delete(clipId)
    else if (!byClip.has(clipId)) byClip.set(clipId, { id, spaceId, clipId, savedAt })
  }
  return [...byClip.values()].sort(
    (a, b) => Date.parse(b.savedAt) - Date.parse(a.savedAt) || (a.id < b.id ? 1 : -1),
  )
}
