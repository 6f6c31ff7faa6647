import { beforeEach, describe, expect, it } from 'vitest'
import { createUsers } from '../auth/users.ts'
import { type Database, openDatabase } from '../database.ts'
import { createReceipts } from '../receipts.ts'
import { createOperationLog } from './operationLog.ts'
import { createReplicaRows, type ReplicaRows } from './replicaRows.ts'
import { createStateTransactions, type StateTransactions } from './stateTransactions.ts'

let database: Database
let rows: ReplicaRows
let transactions: StateTransactions
let account: string
let lastKey: number

beforeEach(() => {
  database = openDatabase()
  rows = createReplicaRows(database, createOperationLog(database))
  transactions = createStateTransactions(database, rows, createReceipts(database))
  createUsers(database).create({ emailAddress: 'learner@example.com' })
  account = database.prepare<[], { id: string }>('SELECT id FROM accounts').get()!.id
  lastKey = 0
})

type Operation = { op: string; table: string; id: string; opData?: object }
const request = (...batch: Operation[]) => ({ protocolVersion: 1, batch })
const nextKey = () => `state.1.client.${(lastKey += 1)}`
const send = (...batch: Operation[]) => transactions.commit(account, nextKey(), request(...batch))
const setting = (key: string, value: string, more: object = {}, id = key): Operation => ({
  op: 'PUT',
  table: 'account_settings',
  id,
  opData: { key, value, deleted: 0, import_only: 0, updated_at: '2026-01-01', ...more },
})

describe('a transaction', () => {
  it('takes effect once, however often it is sent', () => {
    const key = nextKey()
    const first = transactions.commit(account, key, request(setting('a', '1')))
    send(setting('a', '2'))
    // The members of an object may come in another order when a device builds the request anew.
    const { op, table, id, opData } = setting('a', '1')
    const again = { batch: [{ opData, id, table, op }], protocolVersion: 1 }

    expect(transactions.commit(account, key, again)).toEqual(first)
    expect(first).toEqual({
      ok: true,
      rejections: [],
      receipt: { protocolVersion: 1, key, requestDigest: expect.stringMatching(/^[\da-f]{64}$/) },
    })
    expect(rows.get(account, 'account_settings', 'a')?.value).toBe('2')
    expect(transactions.receipt(account, key, again)).toEqual({ status: 'found', ...first })
  })

  it('stores a setting that comes as a PATCH because its first write was refused', () => {
    expect(send({ ...setting('a', '2'), op: 'PATCH' }).ok).toBe(true)
    expect(rows.get(account, 'account_settings', 'a')?.value).toBe('2')
  })

  it('is told from another one under the same key', () => {
    const key = nextKey()
    transactions.commit(account, key, request(setting('a', '1')))
    const other = request(setting('a', '2'))
    expect(() => transactions.commit(account, key, other)).toThrow('DIFFERENT_REQUEST')
    expect(transactions.receipt(account, key, other)).toEqual({ status: 'different-request' })
    expect(transactions.receipt(account, nextKey(), other)).toEqual({ status: 'absent' })
  })

  it.each([
    { why: 'a table of the device', code: 'FACT_NOT_ALLOWED', table: 'local_state_commands' },
    { why: 'a table of the server', code: 'FACT_NOT_ALLOWED', table: 'sync_login_sessions' },
    { why: 'a column nobody knows', code: 'INVALID_FACT', opData: { colour: 'red' } },
    { why: "somebody else's row", code: 'WRONG_SUBJECT', opData: { user_id: 'somebody' } },
  ])('is refused whole for $why', ({ code, table = 'clip_saves', opData = {} }) => {
    const answer = send(setting('a', '1'), { op: 'PUT', table, id: 'x', opData })
    expect(answer).toMatchObject({ ok: false, rejections: [{ code, table, id: 'x' }] })
    expect(answer.receipt).toBeUndefined()
    expect(rows.list(account, 'account_settings')).toEqual([])
  })

  it('never reaches the rows of another account, whatever ids it names', () => {
    send(setting('theme', '"dark"'))
    const userId = createUsers(database).create({ emailAddress: 'other@example.com' })
    const other = database
      .prepare<[string], { id: string }>('SELECT id FROM accounts WHERE user_id = ?')
      .get(userId)!.id
    for (const op of ['PATCH', 'PUT', 'DELETE']) {
      const answer = transactions.commit(
        other,
        nextKey(),
        request({ ...setting('theme', '"light"'), op }),
      )
      expect(answer.ok).toBe(true)
    }
    expect(rows.list(account, 'account_settings')).toMatchObject([{ value: '"dark"' }])
  })

  it('of a batch is judged by itself', () => {
    const [first, second, third] = [nextKey(), nextKey(), nextKey()]
    transactions.commit(account, third, request(setting('c', '1')))
    const results = transactions.commitAll(account, [
      { key: first, request: request(setting('a', '1')) },
      { key: second, request: request({ op: 'PUT', table: 'unknown', id: 'x' }) },
      // Its key was used before: left unanswered, so that the device asks for its receipt.
      { key: third, request: request(setting('c', '2')) },
    ])
    expect(results.map(({ ok }) => ok)).toEqual([true, false])
  })
})

describe('a revision', () => {
  const space = (revision: number | undefined, target: number): Operation => ({
    op: 'PATCH',
    table: 'learning_spaces',
    id: 'space',
    opData: { daily_clip_target: target, ...(revision === undefined ? {} : { revision }) },
  })
  beforeEach(() => rows.put(account, 'learning_spaces', { id: 'space', revision: 3 }))

  it.each([
    { why: 'newer', revision: 4, ok: true, held: 4 },
    { why: 'left out', revision: undefined, ok: true, held: 3 },
    { why: 'the same', revision: 3, ok: false, held: 3 },
    { why: 'older', revision: 2, ok: false, held: 3 },
  ])('that is $why: accepted is $ok', ({ revision, ok, held }) => {
    expect(send(space(revision, 20)).ok).toBe(ok)
    const row = rows.get(account, 'learning_spaces', 'space')
    expect(row).toMatchObject({ revision: held, daily_clip_target: ok ? 20 : null })
  })

  it('keeps a daily target that was sent just before it, and that it knows nothing of', () => {
    const change = (opData: object) => send({ ...space(undefined, 10), opData } as Operation)
    change({ daily_new_target: 23 })
    change({ daily_new_target: 10, time_zone: 'Asia/Tokyo', revision: 4 })
    const row = rows.get(account, 'learning_spaces', 'space')
    expect(row).toMatchObject({ daily_new_target: 23, time_zone: 'Asia/Tokyo' })
  })

  it('that comes too late settles its transaction for good', () => {
    const key = nextKey()
    const late = request(setting('a', '1'), space(3, 20))
    const answer = transactions.commit(account, key, late)
    expect(answer).toMatchObject({
      ok: false,
      rejections: [
        {
          code: 'LEARNING_SPACE_REVISION_CONFLICT',
          table: 'learning_spaces',
          id: 'space',
          detail: expect.any(String),
        },
      ],
      receipt: { key },
    })
    expect(rows.list(account, 'account_settings')).toEqual([])
    expect(transactions.commit(account, key, late)).toEqual(answer)
  })
})

describe('rows that two devices made for the same thing', () => {
  it('become one setting with the later value', () => {
    send(setting('theme', '"dark"', {}, 'phone'))
    send(setting('theme', '"light"', {}, 'tablet'))
    expect(rows.list(account, 'account_settings')).toMatchObject([
      { id: 'phone', value: '"light"' },
    ])
  })

  it('keep a chosen value when an import brings an old one', () => {
    send(setting('theme', '"dark"'))
    send(setting('theme', '"light"', { import_only: 1 }))
    expect(rows.list(account, 'account_settings')).toMatchObject([{ value: '"dark"' }])
  })

  it('keep the newest mark of a word, whichever arrives last', () => {
    const mark = (id: string, mastered: number, updated_at: string): Operation => ({
      op: 'PUT',
      table: 'manual_mastery',
      id,
      opData: { space_id: 's', identity_id: 'w', mastered, updated_at },
    })
    send(mark('a', 1, '2026-01-02T00:00:00.000Z'))
    send(mark('b', 0, '2026-01-01T00:00:00.000Z'))
    expect(rows.list(account, 'manual_mastery')).toMatchObject([{ id: 'a', mastered: 1 }])
  })
})

it('deletes a wordbook with its words, and keeps what must stay', () => {
  send(
    { op: 'PUT', table: 'personal_wordbooks', id: 'book', opData: { title: 'Mine' } },
    {
      op: 'PUT',
      table: 'personal_wordbook_members',
      id: 'member',
      opData: { wordbook_id: 'book', identity_id: 'w' },
    },
    { op: 'PUT', table: 'clip_quality_reports', id: 'report', opData: { reason: 'other' } },
  )
  send({ op: 'DELETE', table: 'personal_wordbooks', id: 'book' })
  const refused = send({ op: 'DELETE', table: 'clip_quality_reports', id: 'report' })
  expect(rows.list(account, 'personal_wordbook_members')).toEqual([])
  expect(refused.ok).toBe(false)
  expect(rows.list(account, 'clip_quality_reports')).toHaveLength(1)
})
