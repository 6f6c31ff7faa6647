/*
 * Runs the same writes and reads on powerSyncDatabase, which belongs to the bound account, and on
 * a bare database with the same schema. Each kind of work is a function that takes the database,
 * so both sides go through identical code and differ only in what they are handed.
 */
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { appSyncSchema } from '@/lib/replica/schema'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { type BenchRow, compare } from './compare.ts'

const INSERT =
  "INSERT INTO vocabulary_saves (id, space_id, identity_id) VALUES (uuid(), 'space', ?)"
const READ = 'SELECT identity_id FROM vocabulary_saves LIMIT 1 OFFSET ?'

/**
 * Each insert is awaited by itself outside any shared transaction, so the cost of a single write
 * is paid count times.
 */
async function writeRows(database: SqlDatabase, count: number): Promise<void> {
  for (let row = 0; row < count; row += 1) await database.execute(INSERT, [`${row}`])
}

/**
 * Here the rows share one transaction, so what is paid once for each transaction hardly shows.
 */
const writeTogether = (database: SqlDatabase, count: number) =>
  database.writeTransaction(async (transaction) => {
    for (let row = 0; row < count; row += 1) await transaction.execute(INSERT, [`${row}`])
  })

/**
 * Offsets go round from 0 to 99, which keeps the rows skipped few and equal for both sides.
 */
async function readRows(database: SqlDatabase, count: number): Promise<void> {
  for (let row = 0; row < count; row += 1) await database.getOptional(READ, [row % 100])
}

/** What the guard costs that keeps one account's work out of another's file. */
export default async function replica(): Promise<BenchRow[]> {
  const bare = await sql.openDatabase({
    fileName: 'bare-replica.db',
    schema: appSyncSchema,
    cacheSizeKb: 51_200,
  })
  await bare.init()
  bindAccessTokenProvider(() => null, 'user_replica', 'sess_replica', null)
  await initializeUserData()

  // The writes come first, so that the reads find rows at every offset.
  const kinds = [
    { name: '1000 single-row writes', run: writeRows, count: 1000 },
    { name: 'one transaction of 5000 rows', run: writeTogether, count: 5000 },
    { name: '2000 reads', run: readRows, count: 2000 },
  ]
  const rows: BenchRow[] = []
  for (const { name, run, count } of kinds) {
    // Three rounds rather than the usual ten, as each repeats thousands of statements. Rows of
    // earlier rounds stay in both tables.
    const times = await compare(
      () => run(powerSyncDatabase, count),
      () => run(bare, count),
      3,
    )
    rows.push({ name, ...times, unit: 'ms' })
  }
  await bare.close()
  return rows
}
