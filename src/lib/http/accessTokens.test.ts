import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setBreadcrumbSink, setDurationSink } from '@/lib/telemetry/monitoring'
import {
  accessTokenOwner,
  bindAccessTokenProvider,
  currentAccountId,
  getAccessToken,
  previousClerkAccountId,
  subscribeAccessTokenOwner,
} from './accessTokens'

const outcomes: unknown[] = []
let unbind = () => {}
const bind = (...binding: Parameters<typeof bindAccessTokenProvider>) => {
  unbind = bindAccessTokenProvider(...binding)
  return unbind
}

beforeEach(() => {
  outcomes.length = 0
  setDurationSink((name, _ms, { endpoint, outcome }) => outcomes.push([name, endpoint, outcome]))
})
afterEach(() => {
  unbind()
  vi.useRealTimers()
})

it.each([
  { accountId: 'new', externalId: 'old', previous: 'old', why: 'the account has moved' },
  { accountId: 'new', externalId: 'new', previous: null, why: 'both ids are the same' },
  { accountId: null, externalId: 'old', previous: null, why: 'nobody is signed in' },
])('keeps $previous as the earlier account when $why', ({ accountId, externalId, previous }) => {
  bind(() => 'token', accountId, 'session', externalId)
  expect(previousClerkAccountId()).toBe(previous)
})

it('lets only the newest binding end itself', () => {
  const provider = () => 'token'
  const old = bind(provider, 'a', 's', null)
  bind(provider, 'b', 's', null)
  const heard = vi.fn()
  const unsubscribe = subscribeAccessTokenOwner(heard)
  old()
  expect([currentAccountId(), heard.mock.calls.length]).toEqual(['b', 0])
  unbind()
  expect([accessTokenOwner(), heard.mock.calls.length]).toEqual(['[null,null]', 1])
  unsubscribe()
})

it('has no token for nobody, and says so as a warning', async () => {
  const breadcrumb = vi.fn()
  setBreadcrumbSink(breadcrumb)
  expect(await getAccessToken()).toBeNull()
  setBreadcrumbSink(undefined)
  expect(outcomes).toEqual([['client.operation.duration', 'auth.token', 'unavailable']])
  expect(breadcrumb.mock.calls[0]).toMatchObject([{ message: 'GET auth.token', level: 'warning' }])
})

it('gives no token of the last owner to the next one', async () => {
  const answer = Promise.withResolvers<string>()
  bind(() => answer.promise, 'a', 's', null)
  const token = getAccessToken()
  await Promise.resolve()
  bind(() => 'other', 'b', 's', null)
  expect(await token).toBeNull()
  answer.resolve('late')
  expect(outcomes).toEqual([['client.operation.duration', 'auth.token', 'cancelled']])
})

it('goes on when the same owner is bound again at once', async () => {
  const answer = Promise.withResolvers<string>()
  bind(() => answer.promise, 'a', 's', null)
  const token = getAccessToken()
  await Promise.resolve()
  unbind()
  bind(() => 'other', 'a', 's', null)
  answer.resolve('token')
  expect(await token).toBe('token')
})

it('asks nobody for a request that is cancelled already', async () => {
  const provider = vi.fn(() => 'token')
  bind(provider, 'a', 's', null)
  const failure = { name: 'AbortError', message: 'Token request cancelled.' }
  await expect(getAccessToken({ signal: AbortSignal.abort() })).rejects.toMatchObject(failure)
  const caller = new AbortController()
  const token = getAccessToken({ signal: caller.signal })
  caller.abort()
  await expect(token).rejects.toMatchObject(failure)
  expect(provider).not.toHaveBeenCalled()
})

it('fails when the time is up, and passes on what the provider says', async () => {
  vi.useFakeTimers()
  bind(() => new Promise<string>(() => {}), 'a', 's', null)
  const late = expect(getAccessToken()).rejects.toMatchObject({ timeoutMs: 15_000 })
  await vi.advanceTimersByTimeAsync(15_000)
  await late
  const broken = new Error('no key')
  bind(() => Promise.reject(broken), 'a', 's', null)
  await expect(getAccessToken()).rejects.toBe(broken)
  expect(outcomes.map((outcome) => (outcome as string[])[2])).toEqual(['timeout', 'failed'])
})
