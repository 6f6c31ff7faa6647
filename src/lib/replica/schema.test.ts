/*
 * Writes a row to each table of the schema and reads the upload queue to see what that left there.
 * Device-only tables leave nothing, the insert-only one leaves a single entry, and the rest leave
 * an insert followed by an update.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { appSyncSchema } from './schema'

let database: SqlDatabase
beforeAll(async () => {
  database = await sql.openDatabase({
    fileName: 'schema.db',
    schema: appSyncSchema,
    cacheSizeKb: 1024,
  })
})
afterAll(() => database.close())

/**
 * Ordered by id, so entry 0 is the insert and entry 1 the update, whose `old` holds the replaced
 * row where the table tracks it.
 */
const queued = (table: string) =>
  database.getAll<{ old: string | null }>(
    "SELECT data->>'old' AS old FROM ps_crud WHERE data->>'type' = ? ORDER BY id",
    [table],
  )

it('has valid tables, each filled in the way that its rows travel', async () => {
  appSyncSchema.validate()
  const names = (of: 'localOnly' | 'insertOnly') =>
    appSyncSchema.tables.filter((table) => table[of]).map((table) => table.name)
  expect(names('insertOnly')).toEqual(['state_operation_markers'])
  // A table added to the schema has to be counted here too.
  expect(names('localOnly')).toHaveLength(8)
  expect(appSyncSchema.tables).toHaveLength(20)

  for (const table of appSyncSchema.tables) {
    const [first] = table.columns
    await database.execute(`INSERT INTO ${table.name} (id) VALUES ('row')`)
    // An insert-only table keeps no row that could be updated.
    if (!table.insertOnly)
      await database.execute(`UPDATE ${table.name} SET ${first!.name} = 1 WHERE id = 'row'`)
    const entries = await queued(table.name)
    if (table.localOnly) expect(entries, table.name).toEqual([])
    else if (table.insertOnly) expect(entries, table.name).toHaveLength(1)
    else if (table.name === 'sync_login_sessions') expect(entries[1]!.old).toBeNull()
    else expect(Object.keys(JSON.parse(entries[1]!.old!))).toHaveLength(table.columns.length)
  }
  expect(await database.getAll('SELECT id FROM state_operation_markers')).toEqual([])
})
