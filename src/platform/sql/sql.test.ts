import { column, Schema, Table } from '@powersync/common'
import { afterEach, expect, it } from 'vitest'
import { attachedFiles } from '@/platform/attached-files'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from './contract'

const schema = new Schema({
  words: new Table({ title: column.text }, { trackPrevious: true }),
  notes: new Table({ title: column.text }, { localOnly: true }),
})
const opened: SqlDatabase[] = []
const open = async (fileName: string, attached?: string) => {
  const database = await sql.openDatabase({
    fileName,
    schema,
    cacheSizeKb: 1024,
    initializeConnection: async (connection) => {
      if (attached)
        await connection.execute('ATTACH DATABASE ? AS shelf', [
          await attachedFiles.nameOf(attached),
        ])
    },
  })
  opened.push(database)
  return database
}
afterEach(async () => {
  for (const database of opened.splice(0)) await database.close()
})

it('attaches the second file on the reading connections too', async () => {
  const database = await open('main.db', 'shelf.db')
  await database.execute('CREATE TABLE shelf.books (id TEXT)')
  await database.execute("INSERT INTO shelf.books VALUES ('a')")
  // Held at the same time, so each transaction gets a connection of its own.
  const read = () => database.readTransaction((tx) => tx.getAll('SELECT id FROM shelf.books'))
  expect(await Promise.all([read(), read(), read()])).toEqual(Array(3).fill([{ id: 'a' }]))
})

it('writes to the second file while it is being read', async () => {
  const database = await open('writer.db', 'busy-shelf.db')
  await database.execute('CREATE TABLE shelf.books (id TEXT)')
  await database.readTransaction(async (reader) => {
    expect(await reader.getAll('SELECT id FROM shelf.books')).toEqual([])
    await database.execute("INSERT INTO shelf.books VALUES ('a')")
  })
})

it('queues what is written to synced tables, and finds it again after a restart', async () => {
  const database = await open('queue.db')
  await database.execute("INSERT INTO words (id, title) VALUES ('1', 'neko')")
  await database.execute("INSERT INTO notes (id, title) VALUES ('1', 'mine')")
  await database.close()
  const queued = await (await open('queue.db')).getAll("SELECT data->>'type' AS type FROM ps_crud")
  expect(queued).toEqual([{ type: 'words' }])
})
