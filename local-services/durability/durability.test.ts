import Database from 'better-sqlite3'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { loadContent } from '../content/loadContent.ts'
import type { TestAccount } from '../control.ts'
import type { Fault, FaultRule } from '../faults.ts'
import { type LocalServices, startLocalServices } from '../server.ts'
import type { SharedTable } from './device.ts'
import { buildDevice, createDevice, type Device, type DeviceProgram } from './devices.ts'
import { isSomebodyElses } from './isSomebodyElses.ts'
import type { Curriculum, StudyEdit } from './studying.ts'
import { createRandom } from '../random.ts'

// For long runs: `CRASH_SEED=7 CRASH_KILLS=500 npx vitest run local-services/durability`.
const SEED = Number(process.env.CRASH_SEED ?? 1)
const KILLS = Number(process.env.CRASH_KILLS ?? 25)

const folder = mkdtempSync(join(tmpdir(), 'pelto-durability-'))
const file = join(folder, 'services.db')
let program: DeviceProgram
let services: LocalServices

// So long that only a device that waits for ever gets there, however busy the machine is.
vi.setConfig({ testTimeout: 1_800_000, hookTimeout: 1_800_000 })

beforeAll(async () => {
  program = await buildDevice()
  services = await startLocalServices({ file })
})
afterAll(async () => {
  await services.close()
  program.remove()
  rmSync(folder, { recursive: true, force: true })
})

const addDevice = (account: TestAccount & { curriculum?: Curriculum }) =>
  createDevice(program, services, account)

function readServer<Row>(query: string, parameter: unknown): Row[] {
  const database = new Database(file, { readonly: true })
  try {
    return database.prepare<[unknown], Row>(query).all(parameter)
  } finally {
    database.close()
  }
}

/** Everything that the server ever did with an account's books, in order. */
const history = (accountId: string) =>
  readServer<{ title: string }>(
    `SELECT data ->> 'title' AS title FROM sync_operations
     WHERE bucket LIKE '%"' || ? || '"%' AND object_type = 'personal_wordbooks' ORDER BY op_id`,
    accountId,
  ).map(({ title }) => title)

const hasReceipt = (key: unknown) =>
  readServer('SELECT 1 FROM receipts WHERE key = ?', key).length > 0

/** The keys of the transactions that a test's server has refused for good. */
const refusedKeys = new Set<unknown>()

/** Each accepted book is there once and in order, and none is missing but what was refused. */
async function expectAllThere(device: Device, accountId: string): Promise<void> {
  const { refused, unconfirmed } = await device.start({ do: 'write', books: 12 }).end()
  expect(unconfirmed).toEqual([])
  const books = history(accountId)
  expect(books).toEqual([...new Set(books)].sort())
  const missing = device.accepted.filter((title) => !books.includes(title))
  expect(refused.map(({ title }) => title).filter((title) => books.includes(title))).toEqual([])
  // The device's word isn't enough: one that threw edits away could call them refused.
  const reallyRefused = refused
    .filter(({ title, key }) => isSomebodyElses(title) || refusedKeys.has(key))
    .map(({ title }) => title)
  expect(missing.filter((title) => !reallyRefused.includes(title))).toEqual([])
}

/** So few that each is changed again and again. */
function curriculumOf({ spaceId }: TestAccount): Curriculum {
  const { words, clips } = loadContent()
  const firstIds = (all: readonly { id: string }[]) => all.slice(0, 3).map(({ id }) => id)
  return { space: spaceId!, words: firstIds(words), clips: firstIds(clips) }
}

/** An edit that was cut off before the device had kept it may be there or not. Nothing else may. */
function expectAllStudied({ studied }: Device, accountId: string): void {
  const { learningEvents, rows } = services.control
  const editsOf = (kind: StudyEdit['kind']) => studied.filter(({ edit }) => edit.kind === kind)
  const timesOf = (wanted: string) =>
    learningEvents(accountId).flatMap(({ fact, at }) => (fact === wanted ? at : []))
  const column = (table: 'manual_mastery' | 'vocabulary_saves' | 'clip_saves', name: string) =>
    rows.list(accountId, table).flatMap((row) => (row.mastered === 0 ? [] : String(row[name])))
  const lessons = readServer<{ id: string }>(
    'SELECT lesson_id AS id FROM course_completions WHERE account_id = ?',
    accountId,
  ).map(({ id }) => id)
  const onServer = {
    watched: timesOf('watch'),
    lesson: lessons,
    mastered: column('manual_mastery', 'identity_id'),
    word: column('vocabulary_saves', 'identity_id'),
    clip: column('clip_saves', 'clip_id'),
  }
  expect(timesOf('lesson')).toHaveLength(lessons.length)

  for (const kind of Object.keys(onServer) as StudyEdit['kind'][]) {
    const edits = editsOf(kind)
    expect(
      edits.some(({ isKept }) => isKept),
      `a kept edit of kind ${kind}`,
    ).toBe(true)
    for (const subject of new Set([...onServer[kind], ...edits.map(({ edit }) => edit.subject)])) {
      let possible = [0]
      for (const { edit, isKept } of edits) {
        if (edit.subject === subject) possible = [...(isKept ? [] : possible), Number(edit.on)]
      }
      const copies = onServer[kind].filter((each) => each === subject).length
      expect(possible, `copies of ${kind} ${subject}`).toContain(copies)
    }
  }
}

const together = <T>(count: number, work: (seed: number) => Promise<T>) =>
  Promise.all(Array.from({ length: count }, (_, index) => work(SEED + index)))

/** Lets a device write and send, and kills it wherever it has got to. */
async function killOften(device: Device, random: () => number, kills: number): Promise<void> {
  let startup = 500
  for (let kill = 0; kill < kills; kill += 1) {
    const started = Date.now()
    const run = device.start({ do: 'write', books: null, offline: random() < 0.5 })
    // Now and then while the files are being opened, mostly while something is written or sent.
    if (random() < 0.2) await delay(startup * random())
    else {
      await run.ready
      startup = Date.now() - started
      await run.accepts(5 * random())
      await delay(5 * random())
    }
    await run.kill()
  }
}

it('loses and repeats nothing, wherever its process is killed', async () => {
  await together(8, async (seed) => {
    const account = await services.control.createAccount()
    const curriculum = seed % 2 === 0 ? curriculumOf(account) : undefined
    const device = addDevice({ ...account, curriculum })
    // Studying needs the account's data. The other devices are also killed while they make their files.
    if (curriculum) await device.start({ do: 'meet' }).end()
    await killOften(device, createRandom(seed), KILLS)
    await expectAllThere(device, account.accountId)
    if (curriculum) expectAllStudied(device, account.accountId)
    device.remove()
  })
})

it('keeps what a device has stored for itself, wherever its process is killed', async () => {
  const device = addDevice(await services.control.createAccount())
  const random = createRandom(SEED)
  for (let kill = 0; kill < 10; kill += 1) {
    const run = device.start({ do: 'count' })
    await run.accepts(1 + 5 * random())
    await delay(5 * random())
    await run.kill()
  }
  // A number that was lost would be reached again.
  const counts = device.accepted.map(Number)
  expect(counts).toEqual([...new Set(counts)].sort((left, right) => left - right))
  device.remove()
})

const PASSING = [401, 403, 408, 425, 429, 500, 503]

/** About half of the requests go wrong in some way. */
function faultOf(random: () => number, { path, incoming }: Parameters<FaultRule>[0]): Fault {
  const pick = <T>(items: readonly T[]) => items[Math.floor(items.length * random())]!
  const isSingle = path === '/v1/state/transactions'
  // No server refuses what it has taken before: a device would have to believe it.
  const isTaken = isSingle && hasReceipt(incoming.headers['idempotency-key'])
  return pick<() => Fault>([
    () => ({ drop: 'request' }),
    () => ({ drop: 'answer' }),
    () => ({ delayMs: 40 * random() }),
    () => ({ body: pick(['broken', 'repeated'] as const) }),
    () => ({ status: pick(PASSING), applied: random() < 0.5 }),
    // Final for a single change. An envelope, or a question, is refused without judging any.
    () => {
      if (isTaken || (isSingle && random() < 0.7)) return {}
      if (isSingle) refusedKeys.add(incoming.headers['idempotency-key'])
      return { status: 422 }
    },
    ...Array<() => Fault>(6).fill(() => ({})),
  ])()
}

it('loses and repeats nothing when the server drops, delays, repeats and refuses', async () => {
  const random = createRandom(SEED)
  let troubled = 600 // after so many requests the server is well again
  const takeBack = services.control.plan((request) =>
    request.path.startsWith('/v1/s') && troubled-- > 0 ? faultOf(random, request) : undefined,
  )
  await together(4, async (seed) => {
    const account = await services.control.createAccount()
    const device = addDevice(account)
    await killOften(device, createRandom(seed), 5)
    await device.start({ do: 'write', books: 80 }).end()
    await expectAllThere(device, account.accountId)
    device.remove()
  })
  takeBack()
})

it('brings two devices to the same state after both were edited offline', async () => {
  const account = await services.control.createAccount()
  const phone = addDevice(account)
  const tablet = addDevice({ ...account, ...services.control.signIn(account.userId) })
  const rowsOnServer = (table: SharedTable) =>
    services.control.rows
      .list(account.accountId, table)
      .sort((left, right) => (left.id < right.id ? -1 : 1))

  for (const round of [1, 2]) {
    await Promise.all([
      phone.start({ do: 'edit', seed: round }).end(),
      tablet.start({ do: 'edit', seed: 10 + round }).end(),
    ])
    await phone.start({ do: 'meet' }).end()
    const onTablet = await tablet.start({ do: 'meet' }).end()
    const onPhone = await phone.start({ do: 'meet' }).end()
    expect(onTablet.rows.vocabulary_saves.length).toBeGreaterThan(0)
    expect(onPhone.rows).toEqual(onTablet.rows)
    for (const table of ['account_settings', 'vocabulary_saves'] as const) {
      expect(onPhone.rows[table]).toEqual(rowsOnServer(table))
    }
  }
  for (const device of [phone, tablet]) device.remove()
})
