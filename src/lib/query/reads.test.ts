/*
 * Tests reads against the session's query client, signing in as anna before each test and out
 * afterwards. Counting sources make fetches visible: a value of 2 proves a second fetch, and a
 * value of 1 with two calls proves a renewal in the background. Where timing matters, promises
 * resolved by hand hold a fetch open while the test signs in anew, times out or asks again.
 * Failures are compared mainly by the fault they carry.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { ContractError } from '@/lib/errors/contractFault'
import { getSessionQueryClient } from './accountSession'
import { createQueryRead, queryCompletion, queryFailure, replicaQuery, replicaRead } from './reads'

const signIn = (account: string) => bindAccessTokenProvider(() => 'token', account, 'session', null)

let signOut: () => void
beforeEach(() => void (signOut = signIn('anna')))
afterEach(() => signOut())

/** A source that answers 1, 2, 3 … */
const counter = () => {
  let count = 0
  return vi.fn(async () => ++count)
}

it('is one contract for one query, whatever the second caller asks for', async () => {
  // Contracts are kept by query, so the completeness 'local' of the second call has no effect;
  // clearing the cache drops the query, and with it the link to the first contract.
  const options = { queryKey: ['words'], queryFn: counter() }
  const read = createQueryRead(options)
  expect(createQueryRead(options, 'local')).toBe(read)
  getSessionQueryClient().clear()
  expect(createQueryRead(options)).not.toBe(read)
})

describe('a snapshot', () => {
  it('stays the same object while nothing changed, and tells what is going on', async () => {
    const read = replicaRead(['words'], ['words'], counter())
    const seen = [read.snapshot()]
    const stop = read.subscribe(() => {
      if (seen.at(-1) !== read.snapshot()) seen.push(read.snapshot())
    })
    await read.get()
    expect(read.snapshot()).toBe(read.snapshot())
    await read.refresh()
    expect(seen).toMatchObject([
      { activity: 'idle', data: null, freshness: 'unknown', completeness: 'unknown' },
      { activity: 'loading', data: null },
      { activity: 'idle', data: { value: 1 }, freshness: 'current', completeness: 'local' },
      { activity: 'refreshing', data: { value: 1 } },
      { activity: 'idle', data: { value: 2 }, freshness: 'current' },
    ])
    stop()
  })

  it('keeps earlier data beside a failure', async () => {
    const queryFn = counter()
    const read = createQueryRead({ queryKey: ['words'], queryFn, retry: false })
    await read.get()
    // Takes the place of one call and doesn't raise the count. With retry off the failure is final
    // at once, and the error alone turns the kept value stale.
    queryFn.mockRejectedValueOnce(new Error('broken'))
    await expect(read.refresh()).rejects.toThrow('broken')
    expect(read.snapshot()).toMatchObject({
      data: { value: 1 },
      freshness: 'stale',
      error: { code: 'read-failed', category: 'unknown', recovery: 'retry' },
    })
  })

  it('closes for good with the session, and so do get and a late answer', async () => {
    const answer = Promise.withResolvers<string>()
    const read = createQueryRead({ queryKey: ['words'], queryFn: () => answer.promise })
    const getting = read.get()
    // The new session begins while anna's fetch is open. Her answer then fails the ownership check
    // after the source returns, and load reports the ended session instead of the value. Storing
    // ben's sign-out lets afterEach end the right session.
    signOut = signIn('ben')
    answer.resolve("anna's words")
    await expect(getting).rejects.toMatchObject({ fault: { code: 'session-ended' } })
    await expect(read.get()).rejects.toMatchObject({ fault: { code: 'session-ended' } })
    expect(read.snapshot()).toMatchObject({
      availability: 'closed',
      data: null,
      error: { code: 'session-ended' },
    })
    expect(getSessionQueryClient().getQueryCache().getAll()).toEqual([])
  })
})

describe('get', () => {
  // The counter is at 1 after the first get. Without a freshness, the cached 1 comes back and a
  // stale query is fetched again behind it; cache-ok skips that fetch, and source-current bypasses
  // the cache and waits for 2.
  it.each([
    { freshness: undefined, stale: true, value: 1, fetches: 2, why: 'renews stale data behind it' },
    { freshness: undefined, stale: false, value: 1, fetches: 1, why: 'leaves current data alone' },
    { freshness: 'cache-ok' as const, stale: true, value: 1, fetches: 1, why: 'is content' },
    { freshness: 'source-current' as const, stale: false, value: 2, fetches: 2, why: 'asks again' },
  ])(
    'with freshness $freshness $why (stale: $stale)',
    async ({ freshness, stale, value, fetches }) => {
      const queryFn = counter()
      const read = createQueryRead({
        queryKey: ['words'],
        queryFn,
        resourcePolicy: { freshness: 'stale-while-revalidate' },
      })
      await read.get()
      if (stale) {
        // Marks the data stale without fetching, so that a second call can come only from get.
        await getSessionQueryClient().invalidateQueries({
          queryKey: ['words'],
          refetchType: 'none',
        })
      }
      await expect(read.get({ freshness })).resolves.toBe(value)
      expect(queryFn).toHaveBeenCalledTimes(fetches)
    },
  )

  it('gives up waiting while the fetch goes on', async () => {
    const answer = Promise.withResolvers<number>()
    const read = createQueryRead({ queryKey: ['words'], queryFn: () => answer.promise })
    // The timeout ends this caller's wait and doesn't cancel the query, so the next get still
    // receives the answer.
    await expect(read.get({ timeoutMs: 5 })).rejects.toMatchObject({
      fault: { code: 'wait-timeout' },
    })
    answer.resolve(1)
    await expect(read.get()).resolves.toBe(1)
  })

  // The cast lets a value outside the type reach validateFreshness. Both checks come before the
  // source is asked.
  it.each([
    { wait: { timeoutMs: 0 }, code: 'invalid-wait-timeout' },
    { wait: { freshness: 'tomorrow' as 'cache-ok' }, code: 'invalid-read-freshness' },
  ])('fails with $code', async ({ wait, code }) => {
    const read = createQueryRead({ queryKey: ['words'], queryFn: counter() })
    await expect(read.get(wait)).rejects.toMatchObject({ fault: { code } })
  })
})

it('goes on for its subscribers when its query is dropped', async () => {
  const read = replicaRead(['words'], ['words'], counter())
  const listener = vi.fn()
  const stop = read.subscribe(listener)
  await read.get()
  getSessionQueryClient().removeQueries()
  await expect.poll(() => read.snapshot().data).toEqual({ value: 2 })
  expect(listener).toHaveBeenCalled()
  stop()
  getSessionQueryClient().removeQueries()
  // Gives a restart queued by the removal time to show; without a subscriber none may come.
  await Promise.resolve()
  expect(getSessionQueryClient().getQueryCache().getAll()).toEqual([])
})

it('completes with the fetch in flight, once the new one is over too', async () => {
  const first = Promise.withResolvers<string>()
  const second = Promise.withResolvers<string>()
  const client = getSessionQueryClient()
  void client.query({ queryKey: ['words'], queryFn: () => first.promise })
  const query = client.getQueryCache().find<string>({ queryKey: ['words'] })!
  const settled = vi.fn()
  const completion = queryCompletion(query, second.promise).then(settled)
  first.resolve('first')
  // A timer runs after the pending promise callbacks, so silence here means that the completion is
  // waiting for the second fetch.
  await new Promise((resolve) => setTimeout(resolve))
  expect(settled).not.toHaveBeenCalled()
  second.resolve('second')
  await completion
  expect(settled).toHaveBeenCalledWith('first')
})

describe('a failure', () => {
  const fault = {
    code: 'http-503',
    category: 'unknown',
    recovery: 'reconcile',
    message: '',
  } as const
  // Both errors carry the same fault and differ in status alone. 503 counts as recoverable, so
  // queryFailure overrides category and recovery but keeps the code; 404 leaves the fault as it
  // is.
  const serverError = Object.assign(new ContractError(fault), { status: 503 })
  const refused = Object.assign(new ContractError(fault), { status: 404 })

  it.each([
    { error: new Error('Timed out'), code: 'read-failed', category: 'network', recovery: 'retry' },
    { error: new Error('odd'), code: 'read-failed', category: 'unknown', recovery: 'retry' },
    { error: serverError, code: 'http-503', category: 'network', recovery: 'retry' },
    { error: refused, code: 'http-503', category: 'unknown', recovery: 'reconcile' },
  ])('$error says $category/$recovery', ({ error, ...expected }) => {
    expect(queryFailure(error).fault).toMatchObject(expected)
  })

  it('of a cancelled fetch can be tried again', async () => {
    const read = createQueryRead({ queryKey: ['words'], queryFn: () => new Promise(() => {}) })
    const getting = read.get()
    await getSessionQueryClient().cancelQueries()
    await expect(getting).rejects.toMatchObject({
      fault: { code: 'source-cancelled', category: 'cancelled', recovery: 'retry' },
    })
  })
})

it('keeps replica data until its own time when it names one', () => {
  const source = async () => 1
  // With refreshAt the data's own deadline replaces the general 60 seconds; the owner in the key
  // keeps accounts apart.
  expect(replicaQuery(['plan'], ['plans'], source, () => 5).staleTime).toBe(Infinity)
  const query = replicaQuery(['plan'], ['plans'], source)
  expect(query).toMatchObject({ staleTime: 60_000, meta: { tables: ['plans'] } })
  expect(query.queryKey.slice(0, 3)).toEqual(['replica', 'anna', 'session'])
})
