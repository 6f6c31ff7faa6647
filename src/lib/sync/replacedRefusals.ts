import type { LockContext } from '@powersync/common'
import { parseJson } from '@/lib/ids/publicIds'
import { asRecord } from '@/lib/valueChecks'

// A refused command stays in the journal. Its error lists the rows that it failed to write, and each
// of them is struck off when the server confirms a later write to it. With none left, the learner
// has made up for the refusal: it is neither pending nor reported any more.

type Store = Pick<LockContext, 'getAll' | 'execute'>

const UNWRITTEN_ROWS = `CASE WHEN json_valid(replication_error) THEN replication_error ->> 'unwrittenRows' END`

/** SQL for the journal rows that no later write has replaced. */
export const IS_NOT_REPLACED = `(${UNWRITTEN_ROWS}) IS NOT '[]'`

// Once the row of a word was refused, the next write to that word gets a new row id. So these rows
// are named by their word. For a deleted row, the queue keeps the old values.
const valueOf = (column: string) =>
  `coalesce(data -> 'data' ->> '${column}', data -> 'old' ->> '${column}')`
const ROW_NAME = `(data ->> 'type') || '/' ||
  CASE WHEN data ->> 'type' IN ('manual_mastery', 'vocabulary_saves')
    THEN coalesce(${valueOf('space_id')} || '/' || ${valueOf('identity_id')}, data ->> 'id')
    ELSE data ->> 'id' END`

/** The rows that these entries of the upload queue write, each as "table/id" or "table/space/word". */
export async function queuedRows(store: Store, positions: readonly number[]): Promise<string[]> {
  const rows = await store.getAll<{ name: string }>(
    `SELECT DISTINCT ${ROW_NAME} AS name FROM ps_crud
     WHERE id IN (SELECT value FROM json_each(?)) AND data ->> 'type' <> 'state_operation_markers'`,
    [JSON.stringify(positions)],
  )
  return rows.map(({ name }) => name)
}

/** Strikes off what these confirmed entries have written. Gives the commands that this replaces. */
export async function replaceRefusals(
  store: Store,
  { owner, positions }: { owner: string; positions: readonly number[] },
): Promise<{ id: string; replication_error: string }[]> {
  const refusals = await store.getAll<{ id: string; replication_error: string }>(
    `SELECT id, replication_error FROM local_state_commands
     WHERE owner = ? AND confirmed_at IS NULL AND (${UNWRITTEN_ROWS}) <> '[]'`,
    [owner],
  )
  if (refusals.length === 0) return []
  const written = new Set(await queuedRows(store, positions))
  const replaced = []
  for (const refusal of refusals) {
    const error = asRecord(parseJson(refusal.replication_error))
    const before = error.unwrittenRows as string[]
    const unwrittenRows = before.filter((name) => !written.has(name))
    if (unwrittenRows.length === before.length) continue
    await store.execute('UPDATE local_state_commands SET replication_error = ? WHERE id = ?', [
      JSON.stringify({ ...error, unwrittenRows }),
      refusal.id,
    ])
    if (unwrittenRows.length === 0) replaced.push(refusal)
  }
  return replaced
}
