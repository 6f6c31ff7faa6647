/*
 * Stores which books a learner studies in a space, as an account command whose input is decoded
 * before it is applied. Personal books carry the choice in their own row, as a time or null, while
 * official books have a row in a separate table for as long as they are selected.
 */
import { accountCommand } from '@/lib/commands/accountCommand'
import { stableUuid } from '@/lib/ids/stableUuid'
import { LISTED, replaceRows, type SqlWriter } from '@/lib/replica/rowBatches'
import { asRecord, isFilled, isTime } from '@/lib/valueChecks'
import { loadSpaceOwner } from './commandInputs'

/** All ids are UUIDs. */
export type BookSelectionInput = {
  scopeId: string
  /** The books to study, official and personal. */
  ids: readonly string[]
  /** All personal books that the space had when the learner chose. */
  personal: readonly string[]
  at: string
}

export const recordBookSelection = accountCommand<BookSelectionInput, void>({
  key: 'learning.books.select',
  version: 1,
  // One key per space, so that successive selections of the same space keep their order.
  orderingKey: ({ scopeId }) => `books:${scopeId}`,
  decode(raw) {
    const { scopeId, ids, personal, at } = asRecord(raw)
    // An empty selection is refused, so at least one book remains chosen.
    const areBooks =
      Array.isArray(ids) && ids.length > 0 && ids.every((id) => typeof id === 'string')
    if (!isFilled(scopeId) || !areBooks || !Array.isArray(personal) || !isTime(at)) {
      throw new Error('Invalid book selection.')
    }
    return { scopeId, ids, personal, at }
  },
  apply: ({ store }, selection) => applySelection(store, selection),
})

/** An official book that stays selected keeps its row, and the time at which it was first chosen. */
async function applySelection(
  store: SqlWriter,
  { scopeId, ids, personal, at }: BookSelectionInput,
) {
  // Throws before anything is written if the space isn't in the replica yet.
  const user_id = await loadSpaceOwner(store, scopeId, 'Missing account learning data.')
  const active = await store.getAll<{ wordbook_id: string }>(
    'SELECT wordbook_id FROM space_active_wordbooks WHERE space_id = ?',
    [scopeId],
  )
  for (const id of personal) {
    await store.execute(
      'UPDATE personal_wordbooks SET selected_at = ?, updated_at = ? WHERE id = ? AND space_id = ?',
      [ids.includes(id) ? at : null, at, id, scopeId],
    )
  }
  // Personal books never get a row here, and books that are already active keep theirs. With books
  // 1 and 2 active, choosing 2, 3 and a personal book 9 adds only 3; the delete below then removes
  // 1.
  const needNoRow = new Set([...personal, ...active.map(({ wordbook_id }) => wordbook_id)])
  const added = ids
    .filter((id) => !needNoRow.has(id))
    .map((wordbook_id) => ({
      id: stableUuid(`active-book:${scopeId}:${wordbook_id}`),
      space_id: scopeId,
      user_id,
      wordbook_id,
      selected_at: at,
    }))
  await replaceRows(store, 'space_active_wordbooks', added)
  // Compares with the full selection, not just the added books, so official books that stay
  // selected survive.
  await store.execute(
    `DELETE FROM space_active_wordbooks WHERE space_id = ? AND wordbook_id NOT IN ${LISTED}`,
    [scopeId, JSON.stringify(ids)],
  )
}
