/*
 * Stores for each word of a space an ordered list of clips, and reads the lists back with the
 * clips' materials. Writing takes the words' UUIDs and gives each clip a row with its position.
 * Reading joins those rows with the readable materials and names the words by public id instead.
 */
import { asPublicId, parseJson } from '@/lib/ids/publicIds'
import { LISTED, replaceRows, type SqlWriter } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { isRecord } from '@/lib/valueChecks'
import type { StoredClipMaterial } from './ClipMaterial'

export type TargetClip = { clipId: string; material: StoredClipMaterial }

/** Replaces the lists of these words, which are named by their UUIDs. */
export async function replaceTargetClipLists(
  store: SqlWriter,
  space: string,
  lists: ReadonlyMap<string, readonly string[]>,
): Promise<void> {
  // Must come before the insert: if a list shrinks from five clips to three, positions 3 and 4
  // would otherwise survive. A word with an empty list ends up with no rows.
  await store.execute(
    `DELETE FROM cache_target_clips WHERE space_id = ? AND identity_id IN ${LISTED}`,
    [space, JSON.stringify([...lists.keys()])],
  )
  // The position is part of the row id, so two clips of a word get ids ending in ":0" and ":1".
  const rows = [...lists].flatMap(([identity_id, clips]) =>
    clips.map((clip_id, position) => ({
      id: `${space}:${identity_id}:${position}`,
      space_id: space,
      identity_id,
      position,
      clip_id,
    })),
  )
  await replaceRows(store, 'cache_target_clips', rows)
}

/** The readable clips of these words, in the server's order, by the words' public ids. */
export async function loadTargetClipLists(
  space: string,
  identityUuids: readonly string[],
): Promise<Map<string, TargetClip[]>> {
  // The inner join leaves out clips without a readable material, so positions may have gaps, but
  // their order holds.
  const rows = await powerSyncDatabase.getAll<{ word: string; clipId: string; material: string }>(
    `SELECT list.identity_id AS word, list.clip_id AS clipId, readable.material
     FROM cache_target_clips AS list
     JOIN readable_clip_materials AS readable
       ON readable.space_id = list.space_id AND readable.clip_id = list.clip_id
     WHERE list.space_id = ? AND list.identity_id IN ${LISTED}
     ORDER BY list.identity_id, list.position`,
    [space, JSON.stringify(identityUuids)],
  )
  const lists = new Map<string, TargetClip[]>()
  for (const row of rows) {
    const word = asPublicId('idn_', row.word)
    const material = parseJson(row.material)
    // Skips just this row; the word's other clips stay.
    if (!word || !isRecord(material)) continue
    // Rows come sorted by position, so appending keeps the order. A word without usable rows has
    // no entry in the map, not an empty list.
    lists.set(word, [...(lists.get(word) ?? []), { clipId: row.clipId, material }])
  }
  return lists
}
