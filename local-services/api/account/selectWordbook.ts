/*
 * Makes the book of a level active in a space, at most once.
 */
import { randomUUID } from 'node:crypto'
import type { Level } from '../../content/Content.ts'
import { loadContent } from '../../content/loadContent.ts'
import { invalid } from '../../http/errors.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'

/** Adds the official book of a level to those that a space studies. */
export function selectWordbook(
  rows: ReplicaRows,
  space: { accountId: string; id: string },
  level: Level,
): void {
  const book = loadContent().books.find((each) => each.level === level)
  // Thrown before any write, so a caller's transaction can be undone as a whole.
  if (!book) throw invalid(`There is no book of the level ${level}.`)
  const key = { space_id: space.id, wordbook_id: book.id }
  // Without this a second call would add another row, as each gets a random id. The first
  // `selected_at` stays.
  if (rows.list(space.accountId, 'space_active_wordbooks', key).length > 0) return
  rows.put(space.accountId, 'space_active_wordbooks', {
    ...key,
    id: randomUUID(),
    user_id: space.accountId,
    selected_at: new Date().toISOString(),
  })
}
