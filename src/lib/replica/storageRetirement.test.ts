/*
 * Runs the retirement of local progress on real database files opened with the bootstrap schema.
 * The helpers read through the shared `database`, so a test has to call `open` before it uses
 * them. The first test covers one migration from end to end, the second a later opening of the
 * same file.
 */
import { afterEach, expect, it } from 'vitest'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { appSyncSchema, learningStorageBootstrapSchema } from './schema'
import { retireLearningStorage } from './storageRetirement'

let database: SqlDatabase
const open = async (fileName: string) => {
  database = await sql.openDatabase({
    fileName,
    schema: learningStorageBootstrapSchema,
  })
  return database
}
const rows = (query: string) => database.getAll<Record<string, unknown>>(query)
/**
 * Rows written through synced tables put their own entries in `ps_crud`, so the inserts below fill
 * this queue too.
 */
const queue = () =>
  rows("SELECT data->>'type' AS type, data->>'id' AS id FROM ps_crud ORDER BY ps_crud.id")

afterEach(() => database.close())

it('takes the old progress out of the upload queue and leaves the rest in it', async () => {
  await open('progress.db')
  await database.execute("INSERT INTO clip_saves (id, clip_id) VALUES ('save', 'clip')")
  for (const [id, operation] of [
    ['answer', 'learning.recall.answer'],
    ['edit', 'account.settings.set'],
  ]) {
    await database.execute('INSERT INTO local_state_commands (id, operation) VALUES (?, ?)', [
      id,
      operation,
    ])
    // The marker shares its id with the command, which is how the migration finds out which
    // markers belong to retired operations.
    await database.execute('INSERT INTO state_operation_markers (id) VALUES (?)', [id])
  }
  await database.execute(`INSERT INTO ps_crud (tx_id, data)
    VALUES (99, '{"op":"PUT","type":"review_logs","id":"log","data":{}}')`)
  await database.execute(
    "INSERT INTO ps_untyped (type, id, data) VALUES ('review_logs', 'x', '{}')",
  )

  await retireLearningStorage(database)

  // The marker `answer` goes with its retired command and `log` goes for its table, while the
  // saved clip stays queued although it's also archived.
  expect(await queue()).toEqual([
    { type: 'clip_saves', id: 'save' },
    { type: 'state_operation_markers', id: 'edit' },
  ])
  expect(await rows('SELECT id FROM local_state_commands')).toEqual([{ id: 'edit' }])
  expect(await rows('SELECT id, clip_id FROM archived_offline_clip_saves')).toEqual([
    { id: 'save', clip_id: 'clip' },
  ])
  expect(await rows('SELECT id FROM archived_offline_clip_save_crud')).toHaveLength(1)
  expect(await rows('SELECT id FROM ps_untyped')).toEqual([])
  expect(database.schema).toBe(appSyncSchema)
})

it('migrates a file once, and switches its schema at every opening', async () => {
  await open('twice.db')
  await retireLearningStorage(database)
  await database.close()
  await open('twice.db')
  // Saved after the migration left its marker in the file, so a second run that copied again would
  // put this row in the archive.
  await database.execute("INSERT INTO clip_saves (id) VALUES ('later')")
  await retireLearningStorage(database)
  expect(database.schema).toBe(appSyncSchema)
  expect(await rows('SELECT id FROM archived_offline_clip_saves')).toEqual([])
  expect(await rows('SELECT id FROM clip_saves')).toEqual([{ id: 'later' }])
})
