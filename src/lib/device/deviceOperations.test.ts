/*
 * Checks device operations and the waits on them, with `perform` functions that settle when the
 * test wants instead of writing to a database. The main rule is that a wait and the work are
 * separate: a timeout or an abort ends the wait, while the operation goes on and a later commit
 * can join it. Further tests cover the queue for each resource, retries under the same id and the
 * end of a session. The last group feeds hand-made mutation states and receipts to
 * `localOperationObservation` and checks which snapshot comes out.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { DeviceReceipt } from '@/lib/device/deviceReceipts'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { getSessionQueryClient, accountState } from '@/lib/query/accountSession'
import { createQueryClient } from '@/lib/query/createQueryClient'
import { prepareDeviceOperation } from './deviceOperations'
import {
  localOperationObservation,
  type OperationMutation,
  type OperationReceipt,
} from '@/lib/state/operationObservation'
import { waitForOperation } from '@/lib/state/operationWait'
import { StateRuntime } from '@/lib/state/stateRuntime'

/**
 * One lease, captured once and shared by the operations that the device owns. It stays current
 * throughout, so these tests never fail for an ended session.
 */
const context = new StateRuntime(() => 'device').capture()
const committedAt = '2024-05-01T10:00:00.000Z'
/**
 * Echoes the id and always gives the same time, so that receipts made by separate calls are equal.
 */
const write = async (operationId: string): Promise<DeviceReceipt<string>> => ({
  operationId,
  result: 'written',
  committedAt,
})
/**
 * Operations made here write to 'appearance' unless told otherwise, so they queue behind one
 * another when they share a client.
 */
const prepare = (perform: typeof write, resource = 'appearance') =>
  prepareDeviceOperation({ resource, key: 'set', context, owner: { kind: 'device' }, perform })

describe('a wait', () => {
  // The check has to come before the work starts. A refusal after that would leave a write running
  // which the caller believes was never begun.
  it.each([Infinity, Number.NaN, 0, -1])('of %s ms is refused before anything runs', async (ms) => {
    const perform = vi.fn(write)
    await expect(prepare(perform).commit({ timeoutMs: ms })).rejects.toMatchObject({
      fault: { code: 'invalid-wait-timeout' },
    })
    expect(perform).not.toHaveBeenCalled()
  })

  it('with an aborted signal runs nothing; one aborted later ends at once', async () => {
    // Never settles, so a commit that ignored the signal would hang here instead of passing by
    // accident.
    const perform = vi.fn(() => new Promise<never>(() => {}))
    const aborted = prepare(perform).commit({ signal: AbortSignal.abort() })
    await expect(aborted).rejects.toMatchObject({ fault: { code: 'wait-cancelled' } })
    expect(perform).not.toHaveBeenCalled()

    const caller = new AbortController()
    // The source never settles either, which leaves the abort as the one thing that can end this
    // wait.
    const waiting = waitForOperation(new Promise(() => {}), { signal: caller.signal })
    caller.abort()
    await expect(waiting).rejects.toMatchObject({ fault: { code: 'wait-cancelled' } })
  })

  it('longer than a timer can count still waits', async () => {
    // A timer holds at most 2 ** 31 - 1 ms and fires almost at once when given more. Handing 2 **
    // 40 straight to `setTimeout` would end the wait long before the 20 ms are over.
    const source = new Promise((resolve) => setTimeout(resolve, 20, 'late'))
    await expect(waitForOperation(source, { timeoutMs: 2 ** 40 })).resolves.toBe('late')
  })
})

describe('a device operation', () => {
  it('goes on when the wait for it has ended, and a later wait gets its receipt', async () => {
    const disk = Promise.withResolvers<void>()
    const perform = vi.fn((id: string) => disk.promise.then(() => write(id)))
    const operation = prepare(perform)
    // The 5 ms run out while `disk` is still pending. This ends the wait alone: the phase stays
    // 'running', and the second commit joins the same run, so `perform` is called once.
    await expect(operation.commit({ timeoutMs: 5 })).rejects.toMatchObject({
      fault: { code: 'wait-timeout' },
    })
    expect(operation.snapshot().execution.phase).toBe('running')
    disk.resolve()
    await expect(operation.commit()).resolves.toEqual(await write(operation.id))
    expect(perform).toHaveBeenCalledTimes(1)
  })

  it('can be committed again after a failure, with the same identity', async () => {
    // Fails on the first call and falls back to `write` on the next.
    const perform = vi.fn(write).mockRejectedValueOnce(new Error('disk full'))
    const operation = prepare(perform)
    const phases: string[] = []
    operation.subscribe(() => phases.push(operation.snapshot().execution.phase))
    await expect(operation.commit()).rejects.toMatchObject({
      fault: { code: 'device-operation-storage-failed', message: 'disk full' },
    })
    expect(operation.snapshot().execution).toMatchObject({ phase: 'retryable' })
    await operation.commit()
    // Both attempts carry the same id. If the first write did reach the disk after all, the second
    // can be recognised as its repetition.
    expect(perform.mock.calls).toEqual([[operation.id], [operation.id]])
    // A phase may be reported more than once. The set drops the repetitions and keeps the order of
    // first appearance.
    expect([...new Set(phases)]).toEqual(['running', 'retryable', 'completed'])
  })

  it('waits for earlier writes to the same resource, and for no others', async () => {
    const log: string[] = []
    const disk = Promise.withResolvers<void>()
    // Logs its start before it waits for `ready`, so the log shows whether the next write began
    // while this one was still held up.
    const logged = (name: string, ready = Promise.resolve()) =>
      vi.fn(async (id: string) => {
        log.push(`${name} starts`)
        await ready
        log.push(`${name} ends`)
        return write(id)
      })
    const first = prepare(logged('first', disk.promise)).commit()
    const second = prepare(logged('second')).commit()
    // Awaited while 'first' is still blocked by `disk`. If resources shared one queue, this line
    // would never return.
    await prepare(logged('other'), 'reminders').commit()
    disk.resolve()
    await Promise.all([first, second])
    expect(log).toEqual([
      'first starts',
      'other starts',
      'other ends',
      'first ends',
      'second starts',
      'second ends',
    ])
  })

  it('that recovery found is complete from the start', async () => {
    const perform = vi.fn(write)
    // The id has to be a well-formed UUID, since preparing an operation also validates an id that
    // comes from a receipt.
    const receipt = await write('5f0e6c1e-3f5b-4d0c-9b1a-0c4b5f0e6c1e')
    const operation = prepareDeviceOperation({
      resource: 'outbox',
      key: 'add',
      context,
      owner: { kind: 'device' },
      perform,
      receipt,
    })
    expect(operation.snapshot()).toMatchObject({
      id: receipt.operationId,
      execution: { phase: 'completed', result: 'written', completedAt: committedAt },
      localAcceptance: 'durable',
      replication: { status: 'not-applicable' },
    })
    // With nothing changed, the same object is returned. Readers that compare snapshots by
    // identity would otherwise see a change on each call.
    expect(operation.snapshot()).toBe(operation.snapshot())
    await expect(operation.commit()).resolves.toBe(receipt)
    expect(perform).not.toHaveBeenCalled()
  })

  describe('of an account', () => {
    let signOut: () => void
    // `void` keeps the hook from returning the sign-out function, which Vitest would take for a
    // teardown and call as well.
    beforeEach(() => void (signOut = bindAccessTokenProvider(() => 'token', 'anna', 's', null)))
    afterEach(() => signOut())

    it("closes with the session, and never reports success to the next one's owner", async () => {
      const disk = Promise.withResolvers<void>()
      const operation = prepareDeviceOperation({
        resource: 'outbox',
        key: 'set',
        context: accountState.capture(),
        client: getSessionQueryClient(),
        owner: { kind: 'account-device', identity: 'anna', device: 'installation' },
        perform: (id) => disk.promise.then(() => write(id)),
      })
      // The order matters: the write has begun, the session ends, and then the disk answers.
      const committing = operation.commit()
      signOut()
      disk.resolve()
      // The write itself succeeded, but the lease is checked again after `perform`, so no receipt
      // is handed out. The phase is 'uncertain' because the closed operation can no longer tell
      // how it ended.
      await expect(committing).rejects.toMatchObject({ fault: { category: 'session-ended' } })
      expect(operation.snapshot()).toMatchObject({
        availability: 'closed',
        execution: { phase: 'uncertain' },
      })
    })
  })
})

describe('the snapshot of a replicated operation', () => {
  const fault = {
    code: 'taken',
    category: 'conflict',
    recovery: 'change-input',
    message: '',
  } as const
  const committed = { result: 1, committedAt }
  // The error is a plain word here: 'refused' is what `observe` treats as a rejection, and
  // anything else counts as a failure of the storage.
  const state = (status: OperationMutation['state']['status'], error: unknown = null) => ({
    status,
    data: status === 'success' ? committed : undefined,
    error,
  })

  // Builds an observation on a client of its own, so cases can't see each other's cache. The
  // client and the key are returned for the test that writes a confirmation.
  const observe = (mutation?: OperationMutation['state'], receipt?: OperationReceipt) => {
    const client = createQueryClient()
    const replicationKey = ['replication']
    const observation = localOperationObservation({
      id: 'a',
      owner: { kind: 'account', identity: 'anna' },
      client,
      guard: () => {},
      mutation: () => mutation && { state: mutation },
      receipt: () => receipt,
      replicationKey,
      rejected: (error) => error === 'refused',
      replicated: true,
    })
    return { ...observation, client, replicationKey }
  }

  it.each([
    { why: 'nothing has happened', expected: ['none', 'prepared', 'not-committed'] },
    {
      why: 'it runs',
      mutation: state('pending'),
      expected: ['uncertain', 'running', 'not-committed'],
    },
    {
      why: 'it was applied',
      mutation: state('success'),
      expected: ['durable', 'completed', 'pending'],
    },
    {
      why: 'storage failed',
      mutation: state('error', 'disk'),
      expected: ['uncertain', 'retryable', 'blocked'],
    },
    {
      why: 'it was refused',
      mutation: state('error', 'refused'),
      expected: ['durable', 'rejected', 'not-committed'],
    },
    {
      why: 'its stored record says so',
      receipt: { rejected: { fault } },
      expected: ['durable', 'rejected', 'not-committed'],
    },
    {
      why: 'an earlier run accepted it',
      receipt: {},
      expected: ['durable', 'waiting', 'not-committed'],
    },
  ])('is $expected when $why', ({ mutation, receipt, expected }) => {
    // The expected words stand in this order: local acceptance, phase of the execution, status of
    // the replication. A failed storage gives 'uncertain' and can be retried, whereas a refusal is
    // a settled answer and counts as 'durable'.
    const { localAcceptance, execution, replication } = observe(mutation, receipt).snapshot()
    expect([localAcceptance, execution.phase, replication.status]).toEqual(expected)
  })

  it('keeps a confirmation whose record has left the cache', () => {
    const { snapshot, subscribe, client, replicationKey } = observe(state('success'))
    const listener = vi.fn()
    const stop = subscribe(listener)
    // Stands for the confirmation arriving in the cache. The observation has to notice it through
    // its subscription to the client.
    client.setQueryData(replicationKey, { status: 'confirmed', confirmedAt: committedAt })
    expect(listener).toHaveBeenCalled()
    const confirmed = { status: 'confirmed', confirmedAt: committedAt }
    expect(snapshot().replication).toEqual(confirmed)
    stop()
    // Empties the cache after the listener has left. The snapshot must still say 'confirmed', so
    // it can't depend on the cached record alone.
    client.clear()
    expect(snapshot().replication).toEqual(confirmed)
  })
})
