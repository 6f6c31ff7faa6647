// One device of a learner, as a process of its own that can be killed. Bundled and started by the
// tests beside it, with what it needs to know in the environment.
import dns from 'node:dns'
import { writeSync } from 'node:fs'
import { setTimeout as delay } from 'node:timers/promises'
import { deviceAction } from '@/lib/actions/deviceActions'
import { accountCommand } from '@/lib/commands/accountCommand'
import { observeAccountCommands, recoverAccountCommands } from '@/lib/commands/commandRecovery'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { userDataPrefix } from '@/lib/replica/accountFiles'
import {
  hasPendingUserData,
  refreshAccountData,
  setAccountSyncActive,
} from '@/lib/account-sync/accountSync'
import { connector, replica } from '@/lib/replica/openReplica'
import { initializeUserData } from '@/lib/replica/userData'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { resourceWrites } from '@/lib/settings/resourceCommands'
import { positionsIdentity } from '@/lib/sync/uploadPositions'
import { keyValue } from '@/platform/key-value'
import { isSomebodyElses } from './isSomebodyElses.ts'
import type { Curriculum, StudyReport } from './studying.ts'
import { createRandom } from '../random.ts'

/** What a device does in one run, before it ends. */
export type DeviceTask =
  /** Writes books, without end when no number is given, and sends them unless it is offline. */
  | { do: 'write'; books: number | null; offline?: boolean }
  /** Changes settings and saved words without a connection. */
  | { do: 'edit'; seed: number }
  /** Sends what is left, and takes what others have sent. */
  | { do: 'meet' }
  /** Counts without end, in a setting that only this device has. */
  | { do: 'count' }

export type DeviceSettings = {
  userId: string
  sessionId: string
  accessToken: string
  /** Makes the titles of this run sort behind those of earlier runs. */
  run: number
  /** With it, the device is also used to study, whatever else it does. */
  curriculum?: Curriculum
  task: DeviceTask
}

/** What a device holds in the end, and which books it holds to be refused, under which upload key. */
export type DeviceState = {
  refused: { title: string; key: string }[]
  /** The commands that the server may or may not have: the device doesn't know yet. */
  unconfirmed: string[]
  rows: Record<SharedTable, unknown[]>
}
export type SharedTable = (typeof SHARED_TABLES)[number]
const SHARED_TABLES = ['account_settings', 'vocabulary_saves', 'personal_wordbooks'] as const

/** One line for each thing that the test has to know, written before anything else can happen. */
export type DeviceReport =
  { ready: true } | { accepted: string } | StudyReport | { ended: DeviceState }

// The test may end without a word, and then nobody else would end this process.
process.stdin.on('end', () => process.exit(1)).resume()

// Node.js asks the network for `….localhost`. An HTTP client of our own, which can be told where it
// is, takes longer to load than all the rest.
const { lookup } = dns
dns.lookup = ((_: string, ...rest: [never]) => lookup('127.0.0.1', ...rest)) as typeof lookup

const { userId, sessionId, accessToken, run, task, curriculum } = JSON.parse(
  process.env.DEVICE!,
) as DeviceSettings
const report = (line: DeviceReport) => void writeSync(1, `${JSON.stringify(line)}\n`)

/** Each book is another row: one that is written twice is there twice. */
const addBook = accountCommand({
  key: 'test.book',
  version: 1,
  decode: (raw) => raw as string,
  async apply({ store }, title) {
    const owner = isSomebodyElses(title) ? 'somebody else' : null
    await store.execute(
      'INSERT INTO personal_wordbooks (id, title, user_id) VALUES (uuid(), ?, ?)',
      [title, owner],
    )
  },
})

const saveWord = accountCommand({
  key: 'test.word',
  version: 1,
  decode: (raw) => raw as { word: string; saved: boolean },
  async apply({ store }, { word, saved }) {
    const row = await store.getOptional('SELECT id FROM vocabulary_saves WHERE identity_id = ?', [
      word,
    ])
    if (saved && !row) {
      await store.execute(
        "INSERT INTO vocabulary_saves (id, space_id, identity_id) VALUES (uuid(), 'space', ?)",
        [word],
      )
    }
    if (!saved) await store.execute('DELETE FROM vocabulary_saves WHERE identity_id = ?', [word])
  },
})

/** The machine may be so busy that a write takes longer than a learner would wait. */
const patient = { timeoutMs: 1_800_000 }

async function writeBooks(count: number, offline: boolean): Promise<void> {
  for (let book = 0; book < count; book += 1) {
    const title = `${run}.${book}`.replaceAll(/\d+/g, (digits) => digits.padStart(4, '0'))
    const operation = addBook.prepare(title)
    const accepted = operation.accept(patient).then(() => report({ accepted: title }))
    // Some are made in a burst, others one after another, and some are sent at once.
    if (book % 4 === 0) await accepted
    else if (book % 4 === 1) await operation.commit(patient)
    else if (book % 4 === 2 && !offline) await operation.cloud.confirm().catch(() => {})
    // Without a connection this loop never leaves the microtask queue, and nothing else would get a turn.
    if (student) await delay(1)
  }
}

const counter = deviceAction({
  key: 'test.count',
  version: 1,
  resource: deviceSetting({ key: 'test.counter', defaultValue: 0, decode: Number }),
  decode: Number,
  reduce: (count: number, step: number) => ({ value: count + step, result: count + step }),
  result: Number,
})

async function count(): Promise<never> {
  for (;;) {
    const { result } = await counter.prepare(1).commit(patient)
    report({ accepted: String(result) })
  }
}

async function edit(seed: number): Promise<void> {
  const random = createRandom(seed)
  for (let change = 0; change < 40; change += 1) {
    const subject = Math.floor(8 * random())
    const operation =
      random() < 0.5
        ? saveWord.prepare({ word: `word-${subject}`, saved: random() < 0.6 })
        : resourceWrites.prepare({
            key: `test.setting-${subject}`,
            payload: random() < 0.2 ? null : `"${seed}.${change}"`,
            onlyAbsent: random() < 0.2,
            recordedAt: new Date().toISOString(),
          })
    await operation.commit(patient)
  }
}

/** Until nothing is left to send, and everything has come back, whatever the server does meanwhile. */
async function meet(): Promise<void> {
  for (;;) {
    try {
      await recoverAccountCommands()
      await connector.uploadData(replica.database!)
      await refreshAccountData()
      if (await student?.hasUnsent()) await delay(20)
      else if (!(await hasPendingUserData())) return
    } catch {
      await delay(5)
    }
  }
}

async function readState(): Promise<DeviceState> {
  const refused = await replica.database!.getAll<{ title: string; client: string; ids: string }>(
    `SELECT payload ->> '$' AS title, upload_client AS client, upload_ids AS ids FROM local_state_commands
     WHERE replication_error ->> 'refused' ORDER BY position`,
  )
  const unconfirmed = await replica.database!.getAll<{ command: string }>(
    `SELECT operation || ' ' || payload AS command FROM local_state_commands
     WHERE confirmed_at IS NULL AND replication_error ->> 'refused' IS NULL`,
  )
  const rows = SHARED_TABLES.map(
    async (table) =>
      [table, await replica.database!.getAll(`SELECT * FROM ${table} ORDER BY id`)] as const,
  )
  return {
    unconfirmed: unconfirmed.map(({ command }) => command),
    refused: refused.map(({ title, client, ids }) => ({
      title,
      key: positionsIdentity(client, JSON.parse(ids) as number[]).key,
    })),
    rows: Object.fromEntries(await Promise.all(rows)) as DeviceState['rows'],
  }
}

// Loaded only where it is needed: the other devices start faster without it.
const student =
  curriculum && (await import('./studying.ts')).createStudent({ userId, run, curriculum, report })

bindAccessTokenProvider(() => accessToken, userId, sessionId, null)
// On a phone this outlives the process, like the database beside it.
await keyValue.setItem(`${userDataPrefix}:owner`, userId)
await initializeUserData()
report({ ready: true })
const offline = task.do === 'edit' || (task.do === 'write' && task.offline === true)
observeAccountCommands(getSessionQueryClient())
if (!offline) setAccountSyncActive(true).catch(() => {})
if (!offline) student?.startSending()
if (task.do === 'meet') await student?.fetchWords()
if (task.do === 'write' && task.books === null) void student?.study()
if (task.do === 'count') await count()
if (task.do === 'edit') await edit(task.seed)
if (task.do === 'write') await writeBooks(task.books ?? Infinity, offline)
if (!offline) await meet()
report({ ended: await readState() })
process.exit(0)
