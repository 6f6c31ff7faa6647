/*
 * Covers the life of the session's query client and the rules that clients follow for retries,
 * refetches and trimming. The session client depends on account, session id and epoch; a guard
 * remembers both client and owner and fails once either has changed. Sign-in, focus and the online
 * state are global, so tests that alter them set them back, and the hook after each test signs
 * 'anna' in again. Where a notice is deferred, the test awaits a microtask before it counts.
 */
import { focusManager, onlineManager, QueryObserver } from '@tanstack/react-query'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { RequestTimeoutError } from '@/lib/errors/requestErrors'
import {
  accountState,
  createSessionQueryClient,
  getSessionQueryClient,
  queryGuard,
  subscribeSessionQueryClient,
} from './accountSession'
import { getDeviceQueryClient } from './client'
import { createQueryClient, trimInactiveStudyQueries } from './createQueryClient'

const signIn = (account: string) => bindAccessTokenProvider(() => 'token', account, 'session', null)
/**
 * One step is enough, because the session module defers with a single queueMicrotask that was
 * queued before this one.
 */
const nextMicrotask = () => Promise.resolve()

let signOut = signIn('anna')
afterEach(() => {
  signOut()
  signOut = signIn('anna')
})

describe('the session query client', () => {
  it('is replaced at once when another account signs in, and a moment after signing out', async () => {
    const heard = vi.fn()
    const stop = subscribeSessionQueryClient(heard)
    const anna = getSessionQueryClient()
    expect(getSessionQueryClient()).toBe(anna)
    // The owner hasn't changed, so the existing client is returned and nobody is notified.
    expect(heard).not.toHaveBeenCalled()

    anna.setQueryData(['words'], ['犬'])
    signOut = signIn('ben')
    const ben = getSessionQueryClient()
    // One notice, although the client was asked for twice: the sign-in itself made and announced
    // it, and the call above merely got it back.
    expect(heard.mock.calls).toEqual([[ben]])
    // Replacing a client clears the old one, so data can't be read through a reference that
    // somebody kept.
    expect(anna.getQueryData(['words'])).toBeUndefined()

    signOut()
    // Signing out leaves the replacement to a microtask, so the count is still that of ben's
    // sign-in.
    expect(heard).toHaveBeenCalledTimes(1)
    await nextMicrotask()
    expect(heard).toHaveBeenCalledTimes(2)
    stop()
  })

  it('is replaced when the epoch rises, and outlived by the client of the device', () => {
    const [session, device] = [getSessionQueryClient(), getDeviceQueryClient()]
    // Account and session id stay as they are. The epoch alone makes the owner differ, and it
    // counts only while somebody is signed in.
    accountState.invalidate()
    expect(getSessionQueryClient()).not.toBe(session)
    expect(getDeviceQueryClient()).toBe(device)
  })

  it('is the new one already for whoever asks while the old one is emptied', () => {
    const old = getSessionQueryClient()
    // There must be something to remove: emptying the cache tells its subscribers about each query
    // that goes, and that is the moment at which `asked` runs.
    old.setQueryData(['words'], ['犬'])
    const asked = vi.fn(getSessionQueryClient)
    old.getQueryCache().subscribe(asked)
    const next = createSessionQueryClient()
    expect(asked).toHaveReturnedWith(next)
    expect(getSessionQueryClient()).toBe(next)
  })

  it('is announced once when it was made twice in one turn', async () => {
    const heard = vi.fn()
    const stop = subscribeSessionQueryClient(heard)
    createSessionQueryClient()
    // Both calls queue a notice. The first finds that its client is no longer the current one and
    // stays silent.
    const second = createSessionQueryClient()
    await nextMicrotask()
    expect(heard.mock.calls).toEqual([[second]])
    stop()
  })
})

describe('a query guard', () => {
  const code = (check: () => void) => {
    try {
      check()
    } catch (error) {
      return (error as { fault: { code: string } }).fault.code
    }
  }

  it('fails when the client was replaced, even for the same owner', () => {
    const check = queryGuard()
    expect(code(check)).toBeUndefined()
    // Account, session id and epoch are all unchanged here, so the comparison of owners alone
    // would let the guard pass. The comparison of clients makes it fail.
    createSessionQueryClient()
    expect(code(check)).toBe('session-ended')
  })

  it('speaks of the cancellation first', () => {
    // After the next line both reasons hold, an aborted signal and another owner, and the guard
    // looks at the signal first.
    const check = queryGuard(AbortSignal.abort())
    signOut = signIn('ben')
    expect(code(check)).toBe('query-cancelled')
  })
})

describe('retries and refetches', () => {
  // The first try counts as an attempt, so 2 means a single retry.
  it.each([
    { error: new RequestTimeoutError(1), online: true, attempts: 2, why: 'it may help' },
    { error: new Error('no such word'), online: true, attempts: 1, why: "it can't help" },
    { error: new RequestTimeoutError(1), online: false, attempts: 1, why: 'the device is offline' },
  ])('make $attempts attempts when $why', async ({ error, online, attempts }) => {
    onlineManager.setOnline(online)
    const queryFn = vi.fn(() => Promise.reject(error))
    const client = createQueryClient()
    await expect(client.query({ queryKey: ['x'], queryFn, retryDelay: 1 })).rejects.toBe(error)
    expect(queryFn).toHaveBeenCalledTimes(attempts)
    onlineManager.setOnline(true)
  })

  it('happen on return only after failures that may pass', async () => {
    const client = createQueryClient()
    // Only a mounted client hears of focus changes, and without this nothing would be fetched
    // again.
    client.mount()
    const failing = (error: Error) => {
      const queryFn = vi.fn(() => Promise.reject(error))
      const queryKey = [error.message]
      // Without retries each fetch calls the function once, so a second call can only be a
      // refetch.
      return { queryFn, observer: new QueryObserver(client, { queryKey, queryFn, retry: false }) }
    }
    const passing = failing(new RequestTimeoutError(1))
    const lasting = failing(new Error('no such word'))
    const stops = [passing, lasting].map(({ observer }) => observer.subscribe(() => {}))
    await expect.poll(() => client.isFetching()).toBe(0)
    focusManager.setFocused(false)
    focusManager.setFocused(true)
    await expect.poll(() => passing.queryFn).toHaveBeenCalledTimes(2)
    // Checked after the other query has run again, so the return to the front has been dealt with
    // by now.
    expect(lasting.queryFn).toHaveBeenCalledTimes(1)
    stops.forEach((stop) => stop())
    client.unmount()
  })
})

describe('trimming study queries', () => {
  const study = { meta: { study: {} } }

  it('keeps the most recently used, and whatever is in use, empty or of another kind', async () => {
    const client = createQueryClient()
    const add = (name: string, options: object = study) =>
      client.query({ queryKey: [name], queryFn: () => name, ...options })
    for (const name of ['first', 'second', 'third', 'seen']) await add(name)
    await add('other', {})
    // Not awaited, because it never finishes. It stands for a query that is in flight and has no
    // data yet.
    void add('fetching', { ...study, queryFn: () => new Promise(() => {}) })
    // Subscribing is what puts the query in use, and `enabled: false` keeps it from fetching
    // again.
    const observer = new QueryObserver(client, { queryKey: ['seen'], enabled: false, ...study })
    const stop = observer.subscribe(() => {})
    // Makes the oldest entry the one written last. With room for 1, 'first' stays, and 'second'
    // and 'third' go.
    client.setQueryData(['first'], 'again')

    trimInactiveStudyQueries(client, 1)
    const names = client
      .getQueryCache()
      .getAll()
      .map(({ queryKey }) => queryKey[0])
    expect(names).toEqual(['first', 'seen', 'other', 'fetching'])
    stop()
  })

  it('happens by itself beyond twenty', async () => {
    const client = createQueryClient()
    for (let page = 0; page < 25; page += 1) {
      await client.query({ queryKey: [page], queryFn: () => page, ...study })
    }
    await nextMicrotask()
    const pages = client
      .getQueryCache()
      .getAll()
      .map(({ queryKey }) => queryKey[0])
    // Pages 0 to 24 were loaded and 20 may stay, so the five oldest, 0 to 4, are gone and 5 to 24
    // are left.
    expect(pages).toEqual(Array.from({ length: 20 }, (_, index) => index + 5))
  })
})

it("goes on with a retry on the device's client when the application is back in front", async () => {
  const fetch = vi
    .fn()
    .mockRejectedValueOnce(new Error('Network down'))
    .mockResolvedValue('package')
  const client = getDeviceQueryClient()
  // Has to come before the fetch: without focus the first attempt still runs, but a retry is held
  // back. The query therefore rests as 'paused' after its failure, until focus returns and the
  // second attempt succeeds.
  focusManager.setFocused(false)
  const fetched = client.query({ queryKey: ['package'], queryFn: fetch, retry: 1, retryDelay: 0 })
  await expect.poll(() => client.getQueryState(['package'])?.fetchStatus).toBe('paused')
  focusManager.setFocused(true)
  expect(await fetched).toBe('package')
})
