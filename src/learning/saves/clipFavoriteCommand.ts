/*
 * Saves or unsaves a clip in the local clip_saves table as an account command. The decoder brings
 * both ids to the form that the table holds, so the ordering key, the queries and the derived row
 * id work on the same values. A repeated save or removal leaves the table as it is.
 */
import { accountCommand } from '@/lib/commands/accountCommand'
import { asUuid, normalizeUuid } from '@/lib/ids/publicIds'
import { stableUuid } from '@/lib/ids/stableUuid'
import { asRecord, isFilled, isTime } from '@/lib/valueChecks'

export type ClipFavorite = {
  spaceId: string
  clipId: string
  saved: boolean
  at: string
  /** The server's row, which the replica may not have received yet. */
  existing?: { id: string; savedAt: string }
}

export const CLIP_FAVORITE = 'clip.favorite'
export const clipFavoritesKey = (space: string) => `clip-favorites:${space}`
/**
 * Depends on space and clip alone, so saving the same clip again after a removal gives the same
 * row id.
 */
export const clipSaveRowId = (space: string, clip: string) =>
  stableUuid(`clip-save:${space}:${clip}`)

export const favoriteClip = accountCommand({
  key: CLIP_FAVORITE,
  version: 1,
  decode: decodeFavorite,
  orderingKey: ({ spaceId }) => clipFavoritesKey(spaceId),
  async apply({ store }, { spaceId, clipId, saved, at, existing }) {
    const space = await store.getOptional<{ user_id: string }>(
      'SELECT user_id FROM learning_spaces WHERE id = ?',
      [spaceId],
    )
    if (!space) throw new Error('Favorite account is unavailable.')
    const row = await store.getOptional<{ id: string }>(
      'SELECT id FROM clip_saves WHERE space_id = ? AND clip_id = ?',
      [spaceId, clipId],
    )
    const insert = (id: string, savedAt: string) =>
      store.execute(
        'INSERT INTO clip_saves (id, user_id, space_id, clip_id, saved_at) VALUES (?, ?, ?, ?, ?)',
        [id, space.user_id, spaceId, clipId, savedAt],
      )
    if (saved) {
      // A clip that is already saved keeps its row and its first saved_at.
      if (!row) await insert(clipSaveRowId(spaceId, clipId), at)
      return saved
    }
    // Only the deletion of a row that is there gets uploaded.
    if (!row && existing) await insert(existing.id, existing.savedAt)
    // With no local row and an `existing` id, the row inserted just above is the one deleted here.
    // With neither, nothing is left to delete.
    const id = row?.id ?? existing?.id
    if (id) await store.execute('DELETE FROM clip_saves WHERE id = ?', [id])
    return saved
  },
  result(value) {
    if (typeof value !== 'boolean') throw new Error('Invalid favorite result.')
    return value
  },
})

function decodeFavorite(input: unknown): ClipFavorite {
  const { spaceId: space, clipId: clip, saved, at, existing } = asRecord(input)
  const spaceId = isFilled(space) && asUuid('spc_', space)
  const clipId = isFilled(clip) && asUuid('clp_', clip)
  if (spaceId && clipId && typeof saved === 'boolean' && isTime(at)) {
    const favorite = { spaceId, clipId, saved, at }
    // Null counts as absent, but a malformed `existing` falls through to the error instead of
    // being dropped.
    if (existing === undefined || existing === null) return favorite
    const { id, savedAt } = asRecord(existing)
    if (isFilled(id) && normalizeUuid(id) && isTime(savedAt)) {
      return { ...favorite, existing: { id, savedAt } }
    }
  }
  throw new Error('Invalid clip favorite.')
}
