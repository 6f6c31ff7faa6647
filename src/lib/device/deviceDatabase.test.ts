/*
 * Runs the reads, writes and transitions of device values against the device database, and swaps
 * in a failing storage where a commit has to go wrong. The tests share one open database, so what
 * one stores is still there for the next; most of them therefore use resource names of their own.
 * The clean-up test has to stay first, because it fills the database file before
 * `getDeviceDatabase` opens it for the first time. Operations are repeated by passing the same
 * object, and thus the same id, again.
 */
import { describe, expect, it, vi } from 'vitest'
import { appEnvironment } from '@/config/appEnvironment'
import { deviceStateSchema } from '@/lib/replica/schema'
import { crypto } from '@/platform/crypto'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import { installationStorage, type DeviceStorage } from './deviceStorage'
import {
  commitDeviceTransition,
  commitDeviceValue,
  readDeviceValue,
  recoverDeviceTransition,
} from './deviceValues'
import { getDeviceDatabase } from './openDeviceDatabase'

/**
 * Accepts every payload because it never throws. Tests that need a check which can fail pass
 * `JSON.parse` instead.
 */
const valid = () => {}
/**
 * Each call makes a new operation unless an id is given. A null payload stands for a reset.
 */
const write = (resource: string, payload: string | null, id = crypto.randomUuid()) => ({
  id,
  resource,
  payload,
})

it('deletes what nothing reads any more when it is first opened', async () => {
  const namespace = appEnvironment.storageNamespace
  const earlier = await sql.openDatabase({
    fileName: `${encodeURIComponent(namespace)}-device-state.db`,
    schema: deviceStateSchema,
  })
  // Contains the same words as the id before it, but behind "outbox:". The clean-up has to match
  // the whole name, since a search for the words alone would delete this one too.
  const kept = '["account-device","user_1","outbox:offline-video-metadata"]'
  for (const id of ['course-progress:1', '["account-device","u","offline-video-metadata"]', kept]) {
    await earlier.execute('INSERT INTO local_device_values (id, payload) VALUES (?, 1)', [id])
    // The receipt gets the id of its value, so both tables can be compared with the same expected
    // list.
    await earlier.execute('INSERT INTO local_device_receipts (id, resource_id) VALUES (?, ?)', [
      id,
      id,
    ])
  }
  // Closed first, so that the call below does the opening itself and finds these rows already
  // there.
  await earlier.close()
  await keyValue.setItem(`${namespace}:offline-videos:1`, 'x')
  await keyValue.setItem(`${namespace}:course`, 'x')

  const database = await getDeviceDatabase()

  expect(await database.getAll('SELECT id FROM local_device_values')).toEqual([{ id: kept }])
  expect(await database.getAll('SELECT id FROM local_device_receipts')).toEqual([{ id: kept }])
  expect(await keyValue.getAllKeys()).toEqual([`${namespace}:course`])
  // A second call gives the same object, which the spy in the next test relies on.
  expect(await getDeviceDatabase()).toBe(database)
})

describe('a value', () => {
  it('is read in one turn with those asked for beside it, and never older than a finished write', async () => {
    await commitDeviceValue(write('one', '1'))
    await commitDeviceValue(write('two', '2'))
    const turns = vi.spyOn(await getDeviceDatabase(), 'readLock')
    const read = (resource: string) => readDeviceValue(resource, null, valid)

    // The four reads start in the same turn and ask for 'one' twice, yet they take the read lock
    // once. The answers still come back in the order of the questions, with null for a resource
    // that was never written.
    expect(await Promise.all(['one', 'none', 'two', 'one'].map(read))).toEqual([
      '1',
      null,
      '2',
      '1',
    ])
    expect(turns).toHaveBeenCalledOnce()

    // A failed turn must not stick: the later read has to work again, and it has to see '3', not
    // the '1' read earlier.
    turns.mockRejectedValueOnce(new Error('locked'))
    await expect(read('one')).rejects.toThrow('locked')
    await commitDeviceValue(write('one', '3'))
    expect(await read('one')).toBe('3')
    turns.mockRestore()
  })

  it('is written once for each operation, however often that is repeated', async () => {
    const first = write('theme', '"dark"')
    const { receipt } = await commitDeviceValue(first)
    await commitDeviceValue(write('theme', '"light"'))
    // The repeated operation gets its first receipt back, but the payload is what is stored now.
    // Writing "dark" again would undo the later "light".
    expect(await commitDeviceValue(first)).toEqual({ receipt, payload: '"light"' })
    expect(await readDeviceValue('theme', null, valid)).toBe('"light"')
  })

  it('refuses another input under an identity that is taken', async () => {
    const first = write('size', '1')
    await commitDeviceValue(first)
    // An id stands for one resource and one payload. Changing either of them is a conflict, not a
    // new write and not a repetition.
    for (const reused of [
      { ...first, payload: '2' },
      { ...first, resource: 'other' },
    ]) {
      await expect(commitDeviceValue(reused)).rejects.toMatchObject({
        fault: { code: 'identity-payload-conflict' },
      })
    }
    expect(await readDeviceValue('size', null, valid)).toBe('1')
  })

  it('counts as written when only the answer to the commit was lost', async () => {
    const storage = failingAfterCommit()
    const operation = write('sound', 'true')
    // The storage throws although the transaction went through. The commit must resolve all the
    // same, and repeating it over the working storage must find the same receipt.
    const { receipt } = await commitDeviceValue(operation, storage)
    expect((await commitDeviceValue(operation)).receipt).toEqual(receipt)
  })

  it('fails with the reason of the write when nothing was committed', async () => {
    const broken: DeviceStorage = {
      ...installationStorage,
      database: async () => {
        const database = await installationStorage.database()
        // Rejects without calling the transaction body, so nothing is written and the error itself
        // has to reach the caller.
        const writeTransaction = () => Promise.reject(new Error('disk full'))
        return { ...database, writeTransaction }
      },
    }
    await expect(commitDeviceValue(write('x', '1'), broken)).rejects.toThrow('disk full')
  })
})

describe('what an older version kept', () => {
  it('moves into the database at the first read', async () => {
    await keyValue.setItem('old.theme', 'dark')
    // Turns the old raw item into the JSON text that the database keeps: dark becomes "dark" with
    // its quotes.
    const storage = { ...installationStorage, legacy: (item: string) => JSON.stringify(item) }
    expect(await readDeviceValue('moved', 'old.theme', valid, storage)).toBe('"dark"')
    expect(await keyValue.getItem('old.theme')).toBeNull()
    // Read without the old key, so this answer can come from nowhere but the database.
    expect(await readDeviceValue('moved', null, valid)).toBe('"dark"')
  })

  it('stays where it is when it makes no sense', async () => {
    await keyValue.setItem('old.broken', '{')
    // `JSON.parse` serves as the check here and throws on a lone brace. The old item must survive
    // that, because it is still the one copy of the value.
    await expect(readDeviceValue('broken', 'old.broken', JSON.parse)).rejects.toThrow(SyntaxError)
    expect(await keyValue.getItem('old.broken')).toBe('{')
  })

  it('never comes back after a reset', async () => {
    await keyValue.setItem('old.reset', '1')
    // A reset leaves a mark that differs from never having been written. Without it, the next read
    // would take the old item for a value that still has to be moved.
    await commitDeviceValue(write('reset', null))
    expect(await readDeviceValue('reset', 'old.reset', valid)).toBeNull()
  })
})

describe('a transition', () => {
  const operation = {
    id: crypto.randomUuid(),
    resource: 'counter',
    operation: 'add',
    version: 2,
    input: '5',
  }
  // Nothing stored counts as 0, so the first run gives payload 5 and result {"sum":5}, and the
  // second gives 10.
  const add = (payload: string | null) => {
    const sum = Number(payload ?? 0) + 5
    return { payload: String(sum), result: `{"sum":${sum}}` }
  }

  // Needs a counter that nothing has touched yet. The cases below add to the same resource, so
  // this test has to run before them.
  it('works on the stored value and is found again by its identity', async () => {
    expect(await recoverDeviceTransition(operation, JSON.parse)).toBeNull()
    const committed = await commitDeviceTransition(operation, add, JSON.parse)
    expect(committed).toMatchObject({ payload: '5', receipt: { result: { sum: 5 } } })
    await commitDeviceTransition({ ...operation, id: crypto.randomUuid() }, add, JSON.parse)

    // Two operations have brought the counter to 10. Repeating the first one returns its own
    // receipt with the sum 5 beside the current payload 10; adding again would have made 15.
    const repeated = await commitDeviceTransition(operation, add, JSON.parse)
    expect(repeated).toEqual({ payload: '10', receipt: committed.receipt })
    expect(await recoverDeviceTransition(operation, JSON.parse)).toEqual(committed.receipt)
  })

  it.each([
    { change: { version: 3 }, code: 'operation-version-unavailable', why: 'its action is newer' },
    { change: { input: '6' }, code: 'identity-payload-conflict', why: 'its input differs' },
  ])('is refused when $why', async ({ change, code }) => {
    const own = { ...operation, id: crypto.randomUuid() }
    await commitDeviceTransition(own, add, JSON.parse)
    const fault = { fault: { code } }
    // The version is tried through recovery, which is asked for version 3 while the stored receipt
    // has 2. The changed input is tried through a repeated commit.
    if ('version' in change) {
      await expect(
        recoverDeviceTransition({ ...own, ...change }, JSON.parse),
      ).rejects.toMatchObject(fault)
    } else {
      const repeated = commitDeviceTransition({ ...own, ...change }, add, JSON.parse)
      await expect(repeated).rejects.toMatchObject(fault)
    }
  })

  it('stores nothing when its result could not be read again', async () => {
    const own = { ...operation, id: crypto.randomUuid(), resource: 'unreadable' }
    // The payload alone would be fine, but the result is no JSON. Value and result stand or fall
    // together, so the payload must not be stored either.
    const broken = () => ({ payload: '1', result: '{' })
    await expect(commitDeviceTransition(own, broken, JSON.parse)).rejects.toThrow(SyntaxError)
    expect(await readDeviceValue('unreadable', null, valid)).toBeNull()
  })
})

/**
 * A storage whose transactions take effect and then report a failure. To the caller this looks
 * like a failed write, although the value and its receipt are in the database.
 */
function failingAfterCommit(): DeviceStorage {
  return {
    ...installationStorage,
    database: async () => {
      const database = await installationStorage.database()
      return {
        ...database,
        async writeTransaction(body) {
          // Awaited before the throw, because the case needs the commit to be finished when the
          // error appears.
          await database.writeTransaction(body)
          throw new Error('connection lost')
        },
      }
    },
  }
}
