import type { LockContext } from '@powersync/common'

// A statement costs a trip to another thread, so lists travel as one JSON parameter.

export type SqlReader = Pick<LockContext, 'getAll' | 'getOptional'>
export type SqlWriter = SqlReader & Pick<LockContext, 'execute'>
export type SqlValue = string | number | null

/** For `x IN …`, with the JSON text of a list as its parameter. */
export const LISTED = '(SELECT value FROM json_each(?))'

/**
 * Writes whole rows in one statement, replacing those with the same ids. The columns are those of
 * the first row. They become part of the SQL, like the table: neither may come from outside.
 */
export async function replaceRows(
  store: SqlWriter,
  table: string,
  rows: readonly Readonly<Record<string, SqlValue>>[],
): Promise<void> {
  if (!rows[0]) return
  const columns = Object.keys(rows[0])
  await store.execute(
    `INSERT OR REPLACE INTO ${table} (${columns.map((name) => `"${name}"`).join(', ')})
     SELECT ${columns.map((_, index) => `value ->> ${index}`).join(', ')} FROM json_each(?)`,
    [JSON.stringify(rows.map((row) => columns.map((name) => row[name])))],
  )
}
