import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { accountCommand } from '@/lib/commands/accountCommand'
import { refreshAccountData, setAccountSyncActive } from '@/lib/account-sync/accountSync'
import { pushAccountOperation } from '@/lib/replica/pushAccountOperation'
import { connector, replica } from '@/lib/replica/openReplica'
import { initializeUserData } from '@/lib/replica/userData'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'

type Row = [id: string, word: string]

const saveWords = accountCommand({
  key: 'test.words',
  version: 1,
  decode: (raw) => raw as Row[],
  async apply({ store }, rows) {
    for (const [id, word] of rows) {
      await store.execute(
        'INSERT INTO vocabulary_saves (id, space_id, identity_id) VALUES (?, ?, ?)',
        [id, 'space', word],
      )
    }
  },
})

const deleteWords = accountCommand({
  key: 'test.delete',
  version: 1,
  decode: (raw) => raw,
  apply: ({ store }) => store.execute('DELETE FROM vocabulary_saves'),
})

/** As an earlier build would have done it, which knew nothing of `import_only`. */
const writeSetting = accountCommand({
  key: 'test.setting',
  version: 1,
  decode: (raw) => raw as string,
  async apply({ store }, value) {
    await store.execute("INSERT INTO account_settings (id, key, value) VALUES ('s', 'test', ?)", [
      value,
    ])
  },
  uploadFields: { account_settings: { import_only: (value) => (value === 'seed' ? 1 : 0) } },
})

const SINGLE = '/v1/state/transactions'
const BATCH = `${SINGLE}/batch`
const RECEIPT = `${SINGLE}/receipt`

const application = setUpApplication()
let account: TestAccount
let signOut: () => void
/** Paths of the uploads, in order. */
let requests: string[]

beforeEach(async () => {
  account = await application.control.createAccount()
  signOut = application.signIn(account)
  await initializeUserData()
  requests = []
  application.control.plan(({ path }) => {
    if (path.startsWith(SINGLE)) requests.push(path)
    return undefined
  })
})
afterEach(() => signOut())

const database = () => replica.database!
const upload = () => connector.uploadData(database())
const queued = async () => (await database().getUploadQueueStats()).count
const wordsOnServer = () =>
  application.control.rows
    .list(account.accountId, 'vocabulary_saves')
    .map((row) => row.identity_id as string)
    .sort()
const save = (word: string) => saveWords([[word, word]])
const errors = async () => {
  const rows = await database().getAll<{ replication_error: string | null }>(
    'SELECT replication_error FROM local_state_commands ORDER BY position',
  )
  return rows.map((row) => (JSON.parse(row.replication_error ?? '{}') as { code?: string }).code)
}
const numbered = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => `w${String(index + from).padStart(4, '0')}`)
/** Straight into the replica, each in a transaction of its own. */
const insertEach = async (words: string[]) => {
  for (const word of words) {
    await database().execute(
      'INSERT INTO vocabulary_saves (id, space_id, identity_id) VALUES (?, ?, ?)',
      [word, 'space', word],
    )
  }
}

it('confirms a command only when the server has all of it', async () => {
  const operation = saveWords.prepare([
    ['a', 'neko'],
    ['b', 'inu'],
  ])
  await operation.commit()
  expect(operation.snapshot().replication.status).toBe('pending')
  const receipt = await operation.cloud.confirm()
  expect(wordsOnServer()).toEqual(['inu', 'neko'])
  expect(operation.cloud.snapshot().execution).toMatchObject({
    phase: 'completed',
    completedAt: receipt.confirmedAt,
  })
  expect(requests).toEqual([SINGLE])
  await operation.cloud.confirm()
  expect(requests).toEqual([SINGLE])
})

it('releases a change only when its confirmation is noted: it may be killed in between', async () => {
  await database().execute(`
    CREATE TRIGGER too_early BEFORE DELETE ON ps_crud
    WHEN EXISTS (SELECT 1 FROM local_state_commands JOIN json_each(upload_ids) AS upload
      WHERE upload.value = old.id AND confirmed_at IS NULL)
    BEGIN SELECT RAISE(ABORT, 'released too early'); END`)
  for (const words of [['neko'], ['inu', 'tori']]) {
    for (const word of words) await save(word)
    await upload()
  }
  await database().execute('DROP TRIGGER too_early')
  expect([await queued(), requests]).toEqual([0, [SINGLE, BATCH]])
})

it('confirms a command that changed nothing, too', async () => {
  const operation = saveWords.prepare([])
  await operation.cloud.confirm()
  expect(operation.cloud.snapshot().execution.phase).toBe('completed')
  expect(requests).toEqual([SINGLE])
})

it('sends up to a hundred transactions at once', async () => {
  const words = numbered(250)
  await insertEach(words)
  await upload()
  expect(requests).toEqual([BATCH, BATCH, BATCH])
  expect(wordsOnServer()).toEqual(words)
  expect(await queued()).toBe(0)
})

it('sends a large deletion in parts, also after a failure that would have others asked for', async () => {
  const words = numbered(1200)
  await saveWords(words.map((word): Row => [word, word]))
  await upload()
  await deleteWords(null)
  requests = []
  application.control.plan({ path: SINGLE, status: 403 })
  await expect(upload()).rejects.toThrow()
  await upload()
  expect(requests).toEqual([SINGLE, SINGLE, SINGLE, SINGLE])
  expect(wordsOnServer()).toEqual([])
})

it('sends a changed row whole', async () => {
  await save('neko')
  await upload()
  await database().execute("UPDATE vocabulary_saves SET saved_at = '2024-05-01' WHERE id = 'neko'")
  await upload()
  expect(application.control.rows.get(account.accountId, 'vocabulary_saves', 'neko')).toMatchObject(
    {
      identity_id: 'neko',
      saved_at: '2024-05-01',
    },
  )
})

it('completes a row that is older than one of its columns, after asking for it', async () => {
  await writeSetting('seed')
  await upload()
  expect(requests).toEqual([RECEIPT, SINGLE])
  const [row] = application.control.rows.list(account.accountId, 'account_settings', {
    key: 'test',
  })
  expect(row).toMatchObject({ value: 'seed', import_only: 1 })
})

describe('when the server', () => {
  it.each([300, 408, 425, 426, 401, 403, 429, 500])(
    'answers %i once, the queue moves on',
    async (status) => {
      await save('neko')
      application.control.plan({ path: `${SINGLE}*`, status })
      await expect(upload()).rejects.toThrow()
      expect(await queued()).toBe(1)
      await upload()
      expect([await queued(), wordsOnServer(), await errors()]).toEqual([0, ['neko'], [undefined]])
    },
  )

  it.each(['404 page not found', '{"code":404,"message":"No route."}'])(
    'is being replaced behind a gateway that says %s, no change is dropped',
    async (text) => {
      for (const word of ['neko', 'inu']) await save(word)
      const stop = application.control.plan(() => ({ status: 404, body: () => text }))
      await expect(upload()).rejects.toThrow()
      stop()
      await upload()
      expect([await queued(), wordsOnServer()]).toEqual([0, ['inu', 'neko']])
    },
  )

  it.each([
    { fault: { status: 503 }, phase: 'retryable' },
    { fault: { status: 422 }, phase: 'rejected' },
    { fault: { body: 'broken' as const }, phase: 'uncertain' },
  ])('answers with $fault, the change is $phase for who waits', async ({ fault, phase }) => {
    const operation = saveWords.prepare([['a', 'neko']])
    application.control.plan({ path: SINGLE, ...fault })
    await expect(operation.cloud.confirm()).rejects.toThrow()
    expect(operation.snapshot().execution.phase).toBe('completed')
    expect(operation.cloud.snapshot().execution.phase).toBe(phase)
  })

  it('gives an answer that proves nothing, it is asked what it has', async () => {
    await save('neko')
    application.control.plan({ path: SINGLE, status: 200, json: { ok: true }, applied: true })
    await expect(upload()).rejects.toThrow()
    expect(await errors()).toEqual(['state-upload-invalid-receipt'])
    await upload()
    expect(requests).toEqual([SINGLE, RECEIPT])
    expect([await queued(), wordsOnServer()]).toEqual([0, ['neko']])
  })

  it('can not tell what it has, it is asked again', async () => {
    await save('neko')
    application.control.plan({ path: SINGLE, status: 403 })
    await expect(upload()).rejects.toThrow()
    application.control.plan({ path: RECEIPT, status: 200, json: { status: 'odd' } })
    await expect(upload()).rejects.toThrow('could not be verified')
    await upload()
    expect([await queued(), wordsOnServer()]).toEqual([0, ['neko']])
  })

  it('refuses an envelope, each change in it is judged alone', async () => {
    for (const word of ['neko', 'inu', 'tori']) await save(word)
    application.control.plan({ path: BATCH, status: 413 })
    await upload()
    expect(requests).toEqual([BATCH, SINGLE, SINGLE, SINGLE])
    expect(wordsOnServer()).toEqual(['inu', 'neko', 'tori'])
  })

  it('refuses one change for good, only that one is dropped', async () => {
    await save('neko')
    await database().execute("INSERT INTO clip_saves (id, user_id) VALUES ('x', 'somebody else')")
    await save('inu')
    await upload()
    expect([await queued(), wordsOnServer()]).toEqual([0, ['inu', 'neko']])
  })

  it('answers for only some transactions, the others stay', async () => {
    for (const word of ['neko', 'inu', 'tori']) await save(word)
    const answer = { ok: false, rejections: [{ code: 'TOO_LATE' }] }
    application.control.plan({ path: BATCH, status: 200, json: { results: [answer, answer] } })
    await expect(upload()).rejects.toMatchObject({ fault: { code: 'state-upload-incomplete' } })
    expect(await errors()).toEqual(['TOO_LATE', 'TOO_LATE', 'state-upload-incomplete'])
    expect(await queued()).toBe(1)
  })

  it('has lost the answer on the way, nothing is done twice', async () => {
    await save('neko')
    application.control.plan({ path: SINGLE, drop: 'answer' })
    await expect(upload()).rejects.toThrow()
    await database().execute("DELETE FROM vocabulary_saves WHERE id = 'neko'")
    await upload()
    expect([await queued(), wordsOnServer()]).toEqual([0, []])
  })

  it('is asked for credentials by several at once, one request serves them all', async () => {
    let asked = 0
    application.control.plan(({ path }) => {
      if (path === '/v1/sync/token') asked += 1
      return undefined
    })
    const [first, second] = await Promise.all([
      connector.fetchCredentials(),
      connector.fetchCredentials(),
    ])
    expect([asked, second]).toEqual([1, first])
    await connector.fetchCredentials()
    expect(asked).toBe(2)
  })

  it('speaks another state contract, there are no credentials', async () => {
    const token = { token: 'a', powersyncUrl: 'b', stateContract: 'state-v1:other' }
    application.control.plan({ path: '/v1/sync/token', status: 200, json: token })
    await expect(connector.fetchCredentials()).rejects.toThrow('incompatible')
  })
})

it('forgets a failed upload once its changes have left by another way', async () => {
  application.control.plan({ path: SINGLE, status: 500 })
  await setAccountSyncActive(true)
  await save('neko')
  await expect.poll(() => database().currentStatus.uploadError).toBeDefined()
  await upload()
  await refreshAccountData()
  expect(wordsOnServer()).toEqual(['neko'])
  await setAccountSyncActive(false)
})

/** No position of the upload queue lies beyond it. */
const ALL = Number.MAX_SAFE_INTEGER

it('stops at the deadline of one who waits, and keeps the rest', async () => {
  await insertEach(['neko'])
  application.control.plan({ path: SINGLE, delayMs: 300 })
  await expect(pushAccountOperation(ALL, Date.now() + 100)).rejects.toThrow()
  expect(await queued()).toBe(1)
  await pushAccountOperation(ALL, Date.now() + 60_000)
  expect(await queued()).toBe(0)
})
