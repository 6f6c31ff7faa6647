import { randomUUID } from 'node:crypto'
import { conditionalJson, readRecord } from '../../http/call.ts'
import { invalid, notFound } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import { getClip } from '../../content/contentById.ts'
import { readId } from '../ids.ts'
import type { Space, Spaces } from '../learning/spaces.ts'

/** Favourite clips. They are rows of the replica, so every device hears of a change made here. */
export function clipSaveRoutes(spaces: Spaces, rows: ReplicaRows) {
  const saveOf = (space: Space, clipId: string) =>
    rows.list(space.accountId, 'clip_saves', { space_id: space.id, clip_id: clipId })[0]

  return [
    route('GET', '/v1/learning-spaces/:space/clip-saves', (call) => {
      const { accountId, id: spaceId } = spaces.of(call)
      const items = rows
        .list(accountId, 'clip_saves', { space_id: spaceId })
        .map((row) => ({ id: row.id, spaceId, clipId: row.clip_id, savedAt: String(row.saved_at) }))
        .sort((a, b) => Date.parse(b.savedAt) - Date.parse(a.savedAt) || (a.id < b.id ? 1 : -1))
      return conditionalJson(call, { items })
    }),

    route('GET', '/v1/learning-spaces/:space/clips/:clip/save', (call) => ({
      json: { saved: saveOf(spaces.of(call), readId('clp_', call.params.clip)) !== undefined },
    })),

    route('POST', '/v1/learning-spaces/:space/clips/:clip/save', async (call) => {
      const space = spaces.of(call)
      const clipId = readId('clp_', call.params.clip)
      const { saved } = await readRecord(call)
      if (typeof saved !== 'boolean') throw invalid('"saved" is true or false.')
      const held = saveOf(space, clipId)
      if (held && !saved) rows.remove(space.accountId, 'clip_saves', held.id)
      if (!held && saved) {
        if (!getClip(clipId)) throw notFound('No such clip.')
        rows.put(space.accountId, 'clip_saves', {
          id: randomUUID(),
          user_id: space.accountId,
          space_id: space.id,
          clip_id: clipId,
          saved_at: space.calendar.now,
        })
      }
      return { json: { saved } }
    }),
  ]
}
