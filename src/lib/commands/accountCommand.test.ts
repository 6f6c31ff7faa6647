import { setTimeout as delay } from 'node:timers/promises'
import { focusManager } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { getSessionQueryClient, accountState } from '@/lib/query/accountSession'
import { replica } from '@/lib/replica/openReplica'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { ContractError } from '@/lib/errors/contractFault'
import { recordCommandUpload } from '@/lib/sync/commandUploadRecords'
import { accountCommand } from './accountCommand'
import { commandJournal } from './accountJournal'
import type { CommandApplyContext } from './commandStore'
import {
  observeAccountCommands,
  recoverAccountCommands,
  retryAccountCommand,
} from './commandRecovery'

type Save = { words: string[]; key?: string; then?: 'refuse' }

const failing = new Set<string>()

/** Saves some words; fails, for a while or for good, when it is told to. */
const saveWords = accountCommand({
  key: 'test.save',
  version: 1,
  decode: (raw) => raw as Save,
  orderingKey: ({ key }) => key,
  async apply({ store }: CommandApplyContext, { words, then }) {
    for (const word of words) {
      await store.execute('INSERT INTO vocabulary_saves (id, identity_id) VALUES (uuid(), ?)', [
        word,
      ])
    }
    if (then === 'refuse') throw refusal
    if (failing.has(words[0]!)) throw new Error(`${words[0]} failed`)
    return { saved: words.length }
  },
  result: (value) => value as { saved: number },
})

const refusal = new ContractError({
  code: 'no-such-word',
  category: 'validation',
  recovery: 'change-input',
  message: 'No such word.',
})

let accounts = 0
let signOut: () => void

const signIn = (account: string, session = 'sess_1') => {
  signOut = bindAccessTokenProvider(() => null, account, session, null)
  return initializeUserData()
}

beforeEach(() => signIn(`user_${(accounts += 1)}`))
afterEach(async () => {
  failing.clear()
  await commandJournal.tail.catch(() => {})
  signOut()
})

const savedWords = async () => {
  const rows = await powerSyncDatabase.getAll<{ identity_id: string }>(
    "SELECT data->>'$.data.identity_id' AS identity_id FROM ps_crud WHERE data->>'type' = 'vocabulary_saves' ORDER BY id",
  )
  return rows.map((row) => row.identity_id)
}
const journal = () =>
  powerSyncDatabase.getAll<Record<string, unknown>>(
    'SELECT * FROM local_state_commands ORDER BY position',
  )

it('applies a command and binds exactly the queue entries that it made', async () => {
  await powerSyncDatabase.execute("INSERT INTO clip_saves (id, clip_id) VALUES ('c', 'clip')")
  expect(await saveWords({ words: ['neko', 'inu'] })).toEqual({ saved: 2 })
  await saveWords({ words: [] })
  const rows = await journal()
  const { before } = await powerSyncDatabase.get<{ before: number }>(
    'SELECT min(id) AS before FROM ps_crud',
  )
  expect(rows.map((row) => [row.position, row.upload_ids, row.upload_has_changes])).toEqual([
    [1, JSON.stringify([before + 1, before + 2]), 1],
    [2, JSON.stringify([before + 3]), 0], // a marker, so that the server can confirm what changed nothing
  ])
})

it('accepts a command once it is written down, after those that were made before it', async () => {
  const [first, second] = ['x', 'y'].map((word) => saveWords.prepare({ words: [word], key: 'K' }))
  const busy = Promise.withResolvers<void>()
  onTestFinished(() => busy.resolve())
  const writing = powerSyncDatabase.writeTransaction(() => busy.promise)
  const accepted = vi.fn()
  const committing = first!.commit()
  const accepting = second!.accept().then(accepted)
  await delay(50)
  expect(accepted).not.toHaveBeenCalled()
  busy.resolve()
  await Promise.all([writing, committing, accepting])
  expect((await journal()).map(({ id }) => id)).toEqual([first!.id, second!.id])
})

describe('when a command fails', () => {
  const commands = () => {
    const x = saveWords.prepare({ words: ['x'], key: 'K' })
    const y = saveWords.prepare({ words: ['y'], key: 'L' })
    const z = saveWords.prepare({ words: ['z'], key: 'K' })
    return { x, y, z }
  }

  it('holds back those of its ordering key until it succeeds, and no others', async () => {
    failing.add('x')
    const { x, y, z } = commands()
    const outcomes = await Promise.allSettled([x.commit(), y.commit(), z.commit()])
    expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'rejected'])
    expect(z.snapshot().execution).toMatchObject({
      phase: 'retryable',
      error: { code: 'command-local-commit-failed', message: 'x failed' },
    })
    expect(await savedWords()).toEqual(['y'])

    failing.clear()
    expect((await z.commit()).result).toEqual({ saved: 1 })
    expect(await savedWords()).toEqual(['y', 'x', 'z'])
  })

  it('can be tried again by its id, and is still applied only once', async () => {
    failing.add('x')
    const { x } = commands()
    await expect(x.commit()).rejects.toThrow('x failed')
    failing.clear()
    const id = String((await journal())[0]!.id)
    await retryAccountCommand(id)
    await retryAccountCommand(id)
    expect(await savedWords()).toEqual(['x'])
    await expect(retryAccountCommand('unknown')).rejects.toThrow('not available in this session')
  })

  it('lets the others pass when it is refused for good, and keeps the refusal', async () => {
    const refused = saveWords.prepare({ words: ['x'], key: 'K', then: 'refuse' })
    const next = saveWords.prepare({ words: ['z'], key: 'K' })
    await Promise.allSettled([refused.commit(), next.commit()])
    expect(refused.snapshot().execution).toMatchObject({ phase: 'rejected', error: refusal.fault })
    expect(await savedWords()).toEqual(['z'])
    await expect(saveWords.result(refused.id)).rejects.toMatchObject({ fault: refusal.fault })
    await expect(refused.commit()).rejects.toMatchObject({ operationId: refused.id })
  })
})

it('keeps the order in which many commands were made at once', async () => {
  const words = Array.from({ length: 60 }, (_, index) => `w${index}`)
  await Promise.all(words.map((word) => saveWords({ words: [word], key: 'K' })))
  expect(await savedWords()).toEqual(words)
})

it('applies in the next session what the last one had only written down', async () => {
  failing.add('x')
  const left = saveWords.prepare({ words: ['x'] })
  await left.accept()
  await left.commit().catch(() => {})
  signOut()
  await signIn(`user_${accounts}`, 'sess_2')
  await expect(left.commit()).rejects.toMatchObject({ fault: { code: 'session-ended' } })

  await expect(recoverAccountCommands()).rejects.toThrow('x failed')
  failing.clear()
  await recoverAccountCommands()
  expect(await savedWords()).toEqual(['x'])
  expect(getSessionQueryClient().getMutationCache().getAll()).toEqual([])
})

describe('finding commands again', () => {
  it('gives the same operation while the command waits, and its outcome afterwards', async () => {
    failing.add('x')
    const operation = saveWords.prepare({ words: ['x'] })
    await operation.commit().catch(() => {})
    expect(await saveWords.recover(operation.id)).toEqual({ kind: 'found', operation })
    failing.clear()
    await operation.commit()
    const again = await saveWords.recover(operation.id)
    if (again.kind === 'not-found') throw new Error('It is there.')
    expect(again.operation.snapshot()).toMatchObject({
      execution: { phase: 'completed', result: { saved: 1 } },
      replication: { status: 'pending' },
    })
    const unknown = '00000000-0000-4000-8000-000000000000'
    expect(await saveWords.recover(unknown)).toEqual({ kind: 'not-found' })
    await expect(saveWords.recover('nonsense')).rejects.toMatchObject({
      fault: { code: 'invalid-operation-id' },
    })
  })

  it('lists what the server has not confirmed, without looking at the database again', async () => {
    await saveWords({ words: ['before'] })
    const pending = saveWords.pending()
    const listed = () => pending.snapshot().data?.value.map(({ input }) => input.words[0])
    await pending.get()
    expect(listed()).toEqual(['before'])

    const lease = accountState.capture()
    const refused = saveWords.prepare({ words: ['refused'], then: 'refuse' })
    const applied = saveWords.prepare({ words: ['after'] })
    saveWords.prepare({ words: ['never accepted'] })
    await Promise.allSettled([refused.commit(), applied.commit()])
    expect(listed()).toEqual(['before', 'after'])

    const [{ upload_client, upload_ids }] = (await journal()) as [Record<string, string>]
    const positions = JSON.parse(upload_ids!) as number[]
    await recordCommandUpload(lease, replica.database!, upload_client!, positions, {
      protocolVersion: 1,
      key: `state.1.${upload_client}.${positions[0]}-${positions.at(-1)}`,
      requestDigest: 'a'.repeat(64),
    })
    expect(listed()).toEqual(['after'])
  })
})

it('forgets commands a day after they were settled, and never one that still waits', async () => {
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
  const refusedUpload = (...unwrittenRows: string[]) => JSON.stringify({ unwrittenRows })
  const rows = [
    { id: 'settled', applied_at: hoursAgo(25), confirmed_at: hoursAgo(25) },
    { id: 'just-confirmed', applied_at: hoursAgo(25), confirmed_at: hoursAgo(23) },
    { id: 'never-confirmed', applied_at: hoursAgo(50) },
    { id: 'refused', rejected_at: hoursAgo(50) },
    { id: 'replaced', applied_at: hoursAgo(50), replication_error: refusedUpload() },
    { id: 'not-replaced', applied_at: hoursAgo(50), replication_error: refusedUpload('a/b') },
  ]
  for (const row of rows) {
    const columns = { owner: `user_${accounts}`, ...row }
    await powerSyncDatabase.execute(
      `INSERT INTO local_state_commands (${Object.keys(columns).join()})
       VALUES (${Object.keys(columns).fill('?').join()})`,
      Object.values(columns),
    )
  }
  await recoverAccountCommands()
  expect((await journal()).map(({ id }) => id).sort()).toEqual([
    'just-confirmed',
    'never-confirmed',
    'not-replaced',
  ])
})

it('takes a payload of 64 KB, counted in bytes, and no more', () => {
  const empty = new TextEncoder().encode(JSON.stringify({ words: [''] })).length
  const longest = '語'.repeat(Math.floor((65_536 - empty) / 3)) + 'a'.repeat((65_536 - empty) % 3)
  expect(saveWords.prepare({ words: [longest] }).snapshot().execution.phase).toBe('prepared')
  expect(() => saveWords.prepare({ words: [`${longest}a`] })).toThrow('payload')
})

it.each([
  { when: 'by itself', prompt: () => vi.advanceTimersByTime(5_000) },
  {
    when: 'when the learner comes back',
    prompt() {
      focusManager.setFocused(false)
      focusManager.setFocused(true)
    },
  },
])('tries again $when, until everything is applied', async ({ prompt }) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  failing.add('x')
  const operation = saveWords.prepare({ words: ['x'] })
  await operation.commit().catch(() => {})
  const phase = () => operation.snapshot().execution.phase
  onTestFinished(observeAccountCommands(getSessionQueryClient()))
  await expect.poll(phase).toBe('retryable')
  failing.clear()
  prompt()
  await expect.poll(phase).toBe('completed')
})
