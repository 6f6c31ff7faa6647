/*
 * Measures two costs of journaled commands: passing them through one at a time, and recovering a
 * large backlog. Both stand beside plain inserts into a second database with the same schema and
 * cache size. The account is bound and its data initialized before any command runs. The backlog
 * is put in only after the first comparison, so it can't weigh on that one.
 */
import { accountCommand } from '@/lib/commands/accountCommand'
import { recoverAccountCommands } from '@/lib/commands/commandRecovery'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { appSyncSchema } from '@/lib/replica/schema'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { sql } from '@/platform/sql'
import { type BenchRow, compare, timeOf } from './compare.ts'

/**
 * Both sides run this same insert. The id is new each time, so a word that later rounds write
 * again doesn't clash.
 */
const INSERT =
  "INSERT INTO vocabulary_saves (id, space_id, identity_id) VALUES (uuid(), 'space', ?)"

const saveWord = accountCommand({
  key: 'bench.word',
  version: 1,
  decode: (raw) => raw as string,
  async apply({ store }, word) {
    await store.execute(INSERT, [word])
  },
})

/**
 * The cost of writing each change to the journal first, beside the engine alone with a transaction
 * for each.
 */
export default async function journal(): Promise<BenchRow[]> {
  const bare = await sql.openDatabase({
    fileName: 'bare.db',
    schema: appSyncSchema,
    cacheSizeKb: 51_200,
  })
  await bare.init()
  // One transaction for each row, not one for all, to match commands that are each applied on
  // their own.
  const writeBare = async (count: number) => {
    for (let word = 0; word < count; word += 1) {
      await bare.writeTransaction((transaction) => transaction.execute(INSERT, [`${word}`]))
    }
  }
  // The same user id is written as owner into the rows of leaveWaiting.
  bindAccessTokenProvider(() => null, 'user_bench', 'sess_bench', null)
  await initializeUserData()

  const COMMANDS = 100
  const times = await compare(
    () => writeOneByOne(COMMANDS),
    () => writeBare(COMMANDS),
  )

  const WAITING = 10_000
  await leaveWaiting(WAITING)
  // Half before and half after: whatever else the machine does falls on both.
  const before = await timeOf(() => writeBare(WAITING / 2))
  // Timed once, not as the fastest of several, since a recovery uses up the backlog that it
  // measures.
  const recovery = await timeOf(() => recoverAccountCommands())
  const after = await timeOf(() => writeBare(WAITING / 2))
  // The first row is a rate, so more is better: 100 commands in 50 ms give 2000 /s. The second is
  // a duration, where less is better.
  const rows = [
    {
      name: 'commands through the journal',
      ours: (COMMANDS / times.ours) * 1000,
      bare: (COMMANDS / times.bare) * 1000,
      unit: '/s',
    },
    {
      name: `recovery of ${WAITING} waiting commands`,
      ours: recovery / 1000,
      bare: (before + after) / 1000,
      unit: 's',
    },
  ] satisfies BenchRow[]
  await bare.close()
  return rows
}

async function writeOneByOne(count: number): Promise<void> {
  for (let word = 0; word < count; word += 1) await saveWord(`${word}`)
}

/** Leaves commands in the journal, as a process does that was killed before it could apply any. */
async function leaveWaiting(count: number): Promise<void> {
  // Operation and version must stay those of saveWord. The numbers run from 1 to count, giving
  // positions 1000001 to 1010000 for 10000, and the payload is JSON text such as "word 1". A count
  // of 0 would still leave one row, as the recursion starts with it.
  const now = new Date().toISOString()
  await powerSyncDatabase.execute(
    `WITH RECURSIVE numbers (number) AS (
       SELECT 1 UNION ALL SELECT number + 1 FROM numbers WHERE number < ?
     )
     INSERT INTO local_state_commands
       (id, owner, operation, ordering_key, position, version, payload, created_at, accepted_at)
     SELECT uuid(), 'user_bench', 'bench.word', 'bench.word', 1000000 + number, 1,
       json_quote('word ' || number), ?, ?
     FROM numbers`,
    [count, now, now],
  )
}
