import Database from 'better-sqlite3'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { ConnectionPool } from './connectionPool'

it('reads in transactions while something is being written', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pelto-pool-'))
  const pool = new ConnectionPool('test', async () => {
    const database = new Database(join(folder, 'test.db'), { timeout: 0 })
    database.pragma('journal_mode = WAL')
    database.function('powersync_update_hooks', (_) => '[]')
    return {
      async executeRaw(query) {
        const statement = database.prepare(query)
        if (!statement.reader) statement.run()
        const rawRows = statement.reader ? (statement.raw().all() as number[][]) : []
        return { rowsAffected: 0, rawRows, columnNames: ['count'] }
      },
      close: () => void database.close(),
    }
  })
  const count = () =>
    pool.readTransaction((store) => store.get('SELECT COUNT(*) AS count FROM words'))
  await pool.execute('CREATE TABLE words (word)')
  await pool.writeTransaction(async (store) => {
    await store.execute("INSERT INTO words VALUES ('neko')")
    expect(await count()).toEqual({ count: 0 })
  })
  expect(await count()).toEqual({ count: 1 })
  await pool.close()
  rmSync(folder, { recursive: true })
})
