/*
 * Checks both ways to a playback source: from a grant, which puts a ticket into the address, and
 * from the session, which puts a token into the headers. Grants are mostly judged against a clock
 * frozen at `NOW`, because their validity depends on `Date.now()`.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from './accessTokens'
import { playbackSourceFromGrant, preparePlaybackSource } from './playbackSource'

/**
 * Made of letters, so that `toUpperCase()` below turns it into something that is no digest.
 */
const CLIP = 'a'.repeat(64)
const VIEW = '0'.repeat(64)
const NOW = 1000
/**
 * One millisecond from expiry, the shortest life that still passes. The ticket holds characters
 * that must be escaped in a query.
 */
const grant = { ticket: 'a/b+c', expiresAt: NOW + 1 }
const view = { ...grant, view: VIEW, startMs: 0, endMs: 1 }
const signal = new AbortController().signal

afterEach(() => void vi.useRealTimers())

it('plays what a grant allows', () => {
  vi.useFakeTimers({ now: NOW })
  const source = { headers: {}, expiresAt: NOW + 1 }
  expect(playbackSourceFromGrant('https://m.test/', CLIP, grant)).toEqual({
    uri: `https://m.test/v1/media/${CLIP}?playback=a%2Fb%2Bc`,
    ...source,
  })
  // Just one trailing slash is removed, so the second stays in the address. The digest of the
  // excerpt takes the place of the clip's.
  expect(playbackSourceFromGrant('https://m.test//', CLIP, view)).toEqual({
    uri: `https://m.test//v1/media/${VIEW}?playback=a%2Fb%2Bc`,
    ...source,
    window: { startMs: 0, endMs: 1 },
  })
})

// Each row spoils one thing in a valid call. An excerpt from 0 to 0 is refused because the end
// must lie after the start.
it.each([
  { why: 'it has expired', grant: { ...grant, expiresAt: NOW } },
  { why: 'it has no ticket', grant: { ...grant, ticket: '' } },
  { why: 'the clip has no digest', grant, digest: CLIP.toUpperCase() },
  { why: 'the excerpt has no digest', grant: { ...view, view: 'a' } },
  { why: 'the excerpt is empty', grant: { ...view, endMs: 0 } },
  { why: 'the excerpt has no end', grant: { ...view, endMs: undefined } },
  { why: 'the excerpt starts before the clip', grant: { ...view, startMs: -1 } },
  { why: 'the excerpt is between milliseconds', grant: { ...view, startMs: 0.5 } },
])('refuses a grant when $why', ({ grant, digest = CLIP }) => {
  vi.useFakeTimers({ now: NOW })
  expect(playbackSourceFromGrant('https://m.test', digest, grant)).toBeUndefined()
})

it('lets a signed-in learner try without a token, and nobody else', async () => {
  const prepare = (digest = CLIP) => preparePlaybackSource('https://m.test', digest, signal)
  await expect(prepare('b')).rejects.toThrow('Invalid media digest.')
  await expect(prepare()).rejects.toThrow('Media playback requires a signed-in session.')
  // The failed token is swallowed, and the bound account alone lets the call through, without an
  // Authorization header.
  let unbind = bindAccessTokenProvider(() => Promise.reject(new Error('slow')), 'a', 's', null)
  expect((await prepare()).headers).toEqual({})
  unbind = bindAccessTokenProvider(() => 'token', 'a', 's', null)
  expect((await prepare()).headers).toEqual({ Authorization: 'Bearer token' })
  unbind()
})

// A lone surrogate makes `encodeURIComponent` throw, and so does converting an object whose
// `toString` isn't a function. Such values must be refused before they are used.
it.each([
  { ticket: '\ud800' },
  { ticket: { toString: 1 } },
  { expiresAt: { valueOf: 1, toString: 1 } },
])('makes no source of a grant with %j', (misshapen) => {
  // Infinity is later than any clock, so this test needs no fake time.
  const grant = { ticket: 'a', expiresAt: Infinity, ...misshapen } as never
  expect(playbackSourceFromGrant('https://media', 'a'.repeat(64), grant)).toBeUndefined()
})
