/*
 * Runs the real PowerSync engine against the local services, with each device as a database file
 * and a login of its own. `createDevice` gives the engine a connector that fetches credentials and
 * posts queued local transactions, and adds helpers to save words and read them back. The tests
 * write locally, connect, and use `meet` to wait until both directions are through before they
 * compare rows. The server is shared by the tests, so each one creates its own account.
 */
import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { column, type PowerSyncBackendConnector, Schema, Table } from '@powersync/common'
import { PowerSyncDatabase } from '@powersync/node'
import { afterAll, afterEach, describe, expect, it, vi } from 'vitest'
import type { TestAccount } from '../control.ts'
import { setUpLocalServices } from '../testServices.ts'

const folder = mkdtempSync(join(tmpdir(), 'pelto-sync-test-'))
/**
 * `trackPrevious` makes the engine keep a row's earlier values with each change, which
 * `uploadData` needs to fill up a PATCH.
 */
const schema = new Schema({
  clip_content_versions: new Table({ revision: column.integer, available: column.integer }),
  sync_login_sessions: new Table({ session_id: column.text, state_contract: column.text }),
  account_settings: new Table({ key: column.text, value: column.text, updated_at: column.text }),
  vocabulary_saves: new Table(
    { space_id: column.text, identity_id: column.text, saved_at: column.text },
    { trackPrevious: true },
  ),
})

const server = setUpLocalServices()
const open: PowerSyncDatabase[] = []

afterEach(async () => {
  // `splice(0)` empties the list while handing out its devices, so the next test doesn't close
  // them again. It also closes their files before the folder is removed at the end.
  for (const device of open.splice(0)) await device.close()
})
afterAll(() => rmSync(folder, { recursive: true, force: true }))

/** Another device of the account, with a file of its own and a login of its own. */
function createDevice({ userId }: TestAccount) {
  const { services, client } = server
  // The session id also names the database file, so two devices of one account share neither login
  // nor local rows.
  const { sessionId } = services.control.signIn(userId)
  const database = new PowerSyncDatabase({
    schema,
    logger: { log: () => {} },
    database: { dbFilename: `${sessionId}.db`, dbLocation: folder },
    remoteOptions: { customFetch: client.fetch },
  })
  open.push(database)
  const request = async (path: string, init: { method?: string; body?: string; key?: string }) => {
    const response = await client.fetch(services.url + path, {
      ...init,
      headers: {
        authorization: `Bearer ${services.control.accessToken({ userId, sessionId })}`,
        ...(init.key ? { 'idempotency-key': init.key } : {}),
      },
    })
    // Throwing is what tells the engine that an upload failed. The transaction then stays queued
    // and is tried again.
    if (!response.ok) throw new Error(`${path} answered ${response.status}`)
    return (await response.json()) as Record<string, string>
  }
  const connector: PowerSyncBackendConnector = {
    fetchCredentials: async () => {
      const { token, powersyncUrl } = await request('/v1/sync/token', {})
      return { token: token!, endpoint: powersyncUrl! }
    },
    uploadData: async () => {
      const clientId = await database.getClientId()
      for await (const transaction of database.getCrudTransactions()) {
        // `opData` is spread last, so a changed column wins over its earlier value. The earlier
        // values give the server columns that the change itself didn't touch.
        const batch = transaction.crud.map(({ op, table, id, opData, previousValues }) => ({
          op,
          table,
          id,
          opData: op === 'PATCH' ? { ...previousValues, ...opData } : opData,
        }))
        // The first and last queue numbers make the key: entries 3 to 5 give `3-5`. A retry of the
        // same transaction repeats the key, which lets the server recognise it.
        const [first, last] = [transaction.crud[0]!, transaction.crud.at(-1)!]
        await request('/v1/state/transactions', {
          method: 'POST',
          key: `state.1.${clientId}.${first.clientId}-${last.clientId}`,
          body: JSON.stringify({ protocolVersion: 1, batch }),
        })
        // Takes the transaction off the queue, so it has to come after the server's answer. Done
        // earlier, a failed request would lose the change.
        await transaction.complete()
      }
    },
  }
  const connect = () =>
    database.connect(connector, { checkpointMode: 'requests', retryDelayMs: 50 })
  return {
    database,
    sessionId,
    connector,
    connect,
    /** Waits until the device has everything that it sent, and all that others sent before. */
    async meet() {
      const checkpoint = await database.requestCheckpoint()
      await checkpoint.waitForSync({ signal: AbortSignal.timeout(10_000) })
    },
    // The caller picks the id, so two devices can save the same word under different ids.
    save: (id: string, word: string) =>
      database.execute(
        'INSERT INTO vocabulary_saves (id, space_id, identity_id) VALUES (?, ?, ?)',
        [id, 'space', word],
      ),
    words: async () =>
      (
        await database.getAll<{ identity_id: string }>(
          'SELECT identity_id FROM vocabulary_saves ORDER BY identity_id',
        )
      ).map((row) => row.identity_id),
  }
}

describe('a device with the real engine', () => {
  it('gets its login row, sends what was done offline, and keeps it', async () => {
    const device = createDevice(await server.services.control.createAccount())
    // Saved before `connect`, so the word waits in the upload queue first.
    await device.save('a', 'word-1')
    await device.connect()
    await device.meet()

    expect(await device.words()).toEqual(['word-1'])
    expect(await device.database.getAll('SELECT session_id FROM sync_login_sessions')).toEqual([
      { session_id: device.sessionId },
    ])
    // An empty queue shows that the upload was completed, not just that the word is still in the
    // local file.
    expect((await device.database.getUploadQueueStats()).count).toBe(0)
  })

  it('meets another one: both end with the same rows, a word saved twice is there once', async () => {
    const owner = await server.services.control.createAccount()
    const [phone, tablet] = [createDevice(owner), createDevice(owner)]
    // Both devices save `both`, as `a` and as `c`. The phone connects first, so `a` is the row
    // that the server holds when `c` arrives.
    await phone.save('a', 'both')
    await phone.save('b', 'phone')
    await tablet.save('c', 'both')
    await tablet.save('d', 'tablet')
    for (const device of [phone, tablet]) {
      await device.connect()
      await device.meet()
    }
    // The phone last met the server before the tablet had sent anything, so it has to fetch
    // `tablet` now.
    await phone.meet()
    for (const device of [phone, tablet]) {
      expect(await device.words()).toEqual(['both', 'phone', 'tablet'])
    }

    // The row that the tablet made has joined the phone's. Deleting it here deletes it there.
    await tablet.database.execute("DELETE FROM vocabulary_saves WHERE identity_id = 'both'")
    // The order matters: the tablet must have sent its deletion before the phone asks for a
    // checkpoint that includes it.
    await tablet.meet()
    await phone.meet()
    expect(await phone.words()).toEqual(['phone', 'tablet'])
  })

  it('goes on where it was after the stream broke, and sends nothing twice', async () => {
    const owner = await server.services.control.createAccount()
    const device = createDevice(owner)
    await device.connect()
    await device.meet()
    await device.database.disconnect()

    server.services.control.plan({ path: '/sync/stream', drop: 'request' })
    // An upload whose answer is lost stays queued and is sent again under the same key. The single
    // row on the server at the end shows that the repeats added nothing.
    server.services.control.plan({ path: '/v1/state/transactions', drop: 'answer', times: 2 })
    await device.save('a', 'word')
    await device.connect()
    // A wait for a checkpoint ends with the first of these failures, so it takes a few.
    await vi.waitFor(() => device.meet(), { timeout: 60_000 })
    expect(await device.words()).toEqual(['word'])
    expect(server.services.control.rows.list(owner.accountId, 'vocabulary_saves')).toHaveLength(1)
  })

  it('is cut off when its login ends elsewhere', async () => {
    const device = createDevice(await server.services.control.createAccount())
    await device.connect()
    await device.meet()
    server.services.control.endSession(device.sessionId)
    // Polled, because the device learns of the ended login some time after `endSession` returns.
    await expect.poll(() => device.database.currentStatus.connected).toBe(false)
  })

  it('hears of the clips that it asks for, in a database that gets nothing else', async () => {
    const { control } = server.services
    // Two clips exist but one is subscribed to, so the exact comparisons below would also fail if
    // the other one came along.
    const [wanted, other] = [randomUUID(), randomUUID()]
    for (const id of [wanted, other]) {
      control.addClip({ id, mediaDigest: 'ab'.repeat(32), startMs: 0, endMs: 4000 })
    }
    const { database, connector } = createDevice(await control.createAccount())
    // Not 0: the engine would forget it whenever a second ends before the stream has begun.
    await database.syncStream('clip_versions', { clip_id: wanted }).subscribe({ ttl: 60 })
    // This parameter makes the server leave out the account's own bucket, which is why the login
    // row is absent at the end.
    await database.connect(connector, { params: { content_versions: 1 } })
    const held = () => database.getAll('SELECT id, revision FROM clip_content_versions')
    await expect.poll(held).toEqual([{ id: wanted, revision: 1 }])
    control.reviseClip(wanted, { startMs: 500, endMs: 4000 }, { startMs: 0, endMs: 4000 })
    await expect.poll(held).toEqual([{ id: wanted, revision: 2 }])
    expect(await database.getAll('SELECT id FROM sync_login_sessions')).toEqual([])
  })
})
