import { accountCommand } from '@/lib/commands/accountCommand'
import { recoverAccountCommands } from '@/lib/commands/commandRecovery'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { appSyncSchema } from '@/lib/replica/schema'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { sql } from '@/platform/sql'
import type { BenchRow } from './run.ts'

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

/** What it costs that a change can't be lost, beside the engine alone with a transaction for each. */
export default async function journal(): Promise<BenchRow[]> {
  const bare = await sql.openDatabase({
    fileName: 'bare.db',
    schema: appSyncSchema,
    cacheSizeKb: 51_200,
  })
  await bare.init()
  const writeBare = (count: number) =>
    seconds(async () => {
      for (let word = 0; word < count; word += 1) {
        await bare.writeTransaction((transaction) => transaction.execute(INSERT, [`${word}`]))
      }
    })
  bindAccessTokenProvider(() => null, 'user_bench', 'sess_bench', null)
  await initializeUserData()

  const COMMANDS = 500
  await saveWord('the first one is slow')
  const rate = COMMANDS / (await seconds(() => writeOneByOne(COMMANDS)))
  const bareRate = COMMANDS / (await writeBare(COMMANDS))

  const WAITING = 10_000
  await leaveWaiting(WAITING)
  const recovery = await seconds(() => recoverAccountCommands())
  const rows = [
    { name: 'commands through the journal', ours: rate, bare: bareRate, unit: 'commands/s' },
    {
      name: `recovery of ${WAITING} waiting commands`,
      ours: recovery,
      bare: await writeBare(WAITING),
      unit: 's',
    },
  ]
  await bare.close()
  return rows
}

async function writeOneByOne(count: number): Promise<void> {
  for (let word = 0; word < count; word += 1) await saveWord(`${word}`)
}

/** As a process leaves them that was killed before it could apply any. */
async function leaveWaiting(count: number): Promise<void> {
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

async function seconds(work: () => Promise<unknown>): Promise<number> {
  const started = performance.now()
  await work()
  return (performance.now() - started) / 1000
}
