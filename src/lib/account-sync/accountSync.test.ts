import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { appEnvironment } from '@/config/appEnvironment'
import { resourceWrites } from '@/lib/settings/resourceCommands'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { reloadApp } from '@/platform/app-reload'
import { keyValue } from '@/platform/key-value'
import { userDataPrefix } from '@/lib/replica/accountFiles'
import {
  clearUserData,
  ensureAccountData,
  ensureSpaceData,
  hasPendingUserData,
  refreshAccountData,
  setAccountSyncActive,
  signOutPreservingUserData,
} from './accountSync'
import { pushAccountOperation } from '@/lib/replica/pushAccountOperation'
import { extendReplica } from '@/lib/replica/replicaExtensions'
import { subscribeStudyChanges } from '@/lib/replica/studyChanges'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'

vi.mock('@/platform/app-reload', () => ({ reloadApp: vi.fn() }))

const namespace = appEnvironment.storageNamespace
const STREAM = '/sync/stream'

const application = setUpApplication()
let account: TestAccount
let folder: string
let unbind = () => {}
let requests: string[]

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'pelto-device-'))
  process.env.PELTO_DATA_DIRECTORY = folder
  for (const key of await keyValue.getAllKeys()) await keyValue.removeItem(key)
  account = await application.control.createAccount()
  signIn(account)
  requests = []
  application.control.plan(({ path }) => void requests.push(path))
})
afterEach(async () => {
  extendReplica({ prepareAccountDatabase: undefined, clearClipVersionSync: undefined })
  application.control.clearPlans()
  await signOut()
  rmSync(folder, { recursive: true })
})

const signIn = (login: TestAccount) => {
  unbind = application.signIn(login)
}
const signOut = () => signOutPreservingUserData(async () => unbind())
const spaces = () =>
  powerSyncDatabase.getAll<{ id: string; time_zone: string; revision: number }>(
    'SELECT id, time_zone, revision FROM learning_spaces',
  )
const addWordbook = (id: string) =>
  powerSyncDatabase.execute(
    'INSERT INTO personal_wordbooks (id, space_id, title) VALUES (?, (SELECT id FROM learning_spaces), ?)',
    [id, id],
  )
const queued = () => powerSyncDatabase.getAll('SELECT id FROM ps_crud')

describe('a refresh', () => {
  it('brings the account to an empty device, which then needs no other', async () => {
    const changes: string[] = []
    const stop = subscribeStudyChanges(({ kind }) => void changes.push(kind))
    await ensureSpaceData(account.spaceId!)
    stop()
    expect(await spaces()).toHaveLength(1)
    expect(changes).toEqual(['scope'])

    await signOut()
    signIn(account)
    requests.length = 0
    await ensureSpaceData(account.spaceId!)
    expect(requests).toEqual([])
    await ensureAccountData(true)
    expect(requests).toContain(STREAM)
  })

  it('shares one run between callers, and disconnects when nobody wants the connection', async () => {
    await Promise.all([refreshAccountData(), refreshAccountData()])
    expect(requests.filter((path) => path === STREAM)).toHaveLength(1)
    expect(powerSyncDatabase.connected).toBe(false)
  })

  it('ends as cancelled when sync is no longer wanted', async () => {
    await setAccountSyncActive(true)
    requests.length = 0
    application.control.plan({ path: '/sync/checkpoint-request', delayMs: 2000, times: 9 })
    const refresh = refreshAccountData()
    const failure = expect(refresh).rejects.toMatchObject({
      fault: { code: 'account-refresh-cancelled', recovery: 'none' },
    })
    await expect.poll(() => requests).toContain('/sync/checkpoint-request')
    await setAccountSyncActive(false)
    await failure
    expect(powerSyncDatabase.connected).toBe(false)
  })
})

/** No position of the upload queue lies beyond it. */
const ALL = Number.MAX_SAFE_INTEGER

describe('an edit', () => {
  it('reaches the server while sync is wanted', async () => {
    await refreshAccountData()
    await addWordbook('offline')
    expect(await hasPendingUserData()).toBe(true)
    await setAccountSyncActive(true)
    await expect.poll(() => hasPendingUserData()).toBe(false)
    expect(requests).toContain('/v1/state/transactions')
  })

  it('that was made offline still waits for the server after a sign-out', async () => {
    await refreshAccountData()
    await addWordbook('offline')
    await signOut()
    signIn(account)
    await initializeUserData()
    expect(await queued()).toHaveLength(1)
  })

  it('can be pushed within a deadline', async () => {
    await refreshAccountData()
    await pushAccountOperation(ALL, 0) // nothing waits, so no time is needed
    await addWordbook('pushed')
    await expect(pushAccountOperation(ALL, 0)).rejects.toThrow('still unresolved')
    expect(await queued()).toHaveLength(1)
    await pushAccountOperation(ALL, Date.now() + 60_000)
    expect(await queued()).toEqual([])
    await expect(pushAccountOperation(0.5, 0)).rejects.toThrow('Invalid upload boundary.')
  })
})

it('moves the learning day only when nothing from the old one is on its way', async () => {
  await refreshAccountData()
  const [before] = await spaces()
  await powerSyncDatabase.execute(
    "UPDATE learning_spaces SET pending_time_zone = 'Asia/Tokyo', revision = revision + 1",
  )
  await powerSyncDatabase.execute(
    "INSERT INTO local_state_commands (id, owner) VALUES ('waiting', ?)",
    [account.userId],
  )
  const push = () => pushAccountOperation(ALL, Date.now() + 60_000)
  await push()
  expect((await spaces())[0]!.time_zone).toBe(before!.time_zone)

  await powerSyncDatabase.execute('DELETE FROM local_state_commands')
  await addWordbook('next')
  await push()
  expect(await spaces()).toEqual([
    { id: before!.id, time_zone: 'Asia/Tokyo', revision: before!.revision + 2 },
  ])
})

describe('clearing', () => {
  const leaveTraces = async () => {
    await initializeUserData()
    await powerSyncDatabase.execute("INSERT INTO personal_wordbooks (id) VALUES ('mine')")
    await powerSyncDatabase.execute("INSERT INTO archived_offline_clip_saves (id) VALUES ('old')")
    await accountDeviceSetting(account.userId, {
      key: 'trace',
      defaultValue: 0,
      decode: Number,
    })
      .set(1)
      .commit()
    await keyValue.setItem(`${namespace}:streak-seen:${account.userId}:1`, 'x')
  }
  const traces = () =>
    powerSyncDatabase.getAll(
      'SELECT id FROM personal_wordbooks UNION ALL SELECT id FROM archived_offline_clip_saves',
    )

  it('deletes what the device holds of this account, and nothing of others', async () => {
    const other = `${namespace}:streak-seen:${account.userId}0:1`
    await keyValue.setItem(other, 'x')
    await keyValue.setItem(`${userDataPrefix}:accounts:other:owner`, 'other')
    await leaveTraces()
    await clearUserData()
    expect([...(await keyValue.getAllKeys())].sort()).toEqual(
      [`${userDataPrefix}:owner`, `${userDataPrefix}:accounts:other:owner`, other].sort(),
    )
    await initializeUserData()
    expect(await traces()).toEqual([])
    expect(await queued()).toEqual([])
  })

  it.each([
    { account: 'the first', isFirst: true },
    { account: 'a later', isFirst: false },
  ])('reaches the file of $account account even when it can’t be opened', async ({ isFirst }) => {
    if (!isFirst) await keyValue.setItem(`${userDataPrefix}:owner`, 'somebody')
    await leaveTraces()
    await signOut()
    signIn(account)
    const prepareAccountDatabase = () =>
      Promise.reject(new Error('Unsupported dictionary cache schema.'))
    extendReplica({ prepareAccountDatabase })
    await expect(initializeUserData()).rejects.toThrow('Unsupported')
    await clearUserData()
    extendReplica({ prepareAccountDatabase: undefined })
    // The file itself, whoever it will belong to.
    if (!isFirst) {
      await keyValue.setItem(`${userDataPrefix}:accounts:${account.userId}:owner`, account.userId)
    }
    await initializeUserData()
    expect(await traces()).toEqual([])
  })
})

it('lets a sign-out wait for what is being saved', async () => {
  await initializeUserData()
  const busy = Promise.withResolvers<void>()
  const writing = powerSyncDatabase.writeTransaction(() => busy.promise)
  const saving = resourceWrites({
    key: 'test',
    payload: '1',
    onlyAbsent: false,
    recordedAt: new Date().toISOString(),
  })
  const leaving = signOut()
  setTimeout(busy.resolve, 50)
  await Promise.all([writing, saving, leaving])
})

it('lets a sign-out that failed half way be tried again', async () => {
  await initializeUserData()
  extendReplica({ clearClipVersionSync: () => Promise.reject(new Error('disk full')) })
  await expect(signOut()).rejects.toThrow('disk full')
  extendReplica({ clearClipVersionSync: undefined })
  await signOut()
  await expect(initializeUserData()).rejects.toThrow('requires an active account session')
  signIn(account)
  await initializeUserData()
})

it('signs out also when the file of the clip versions is damaged', async () => {
  await initializeUserData()
  const damaged = () => Promise.reject(new Error('file is not a database'))
  extendReplica({ clearClipVersionSync: damaged })
  await signOut()
  await expect(initializeUserData()).rejects.toThrow('requires an active account session')
})

it('signs out also when a database hangs, and then starts the application anew', async () => {
  await refreshAccountData()
  await addWordbook('unsent')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  extendReplica({ clearClipVersionSync: () => new Promise(() => {}) })
  const leaving = signOut()
  await vi.advanceTimersByTimeAsync(10_000)
  await leaving
  expect(reloadApp).toHaveBeenCalledOnce()

  vi.useRealTimers()
  signIn(account)
  await initializeUserData()
  expect(await queued()).toHaveLength(1)
})
