/*
 * Checks how a grant's expiry is carried over to a device clock that differs from the server's. A
 * stubbed fetch answers with a grant of ten minutes in server time, while the device's clock is
 * set ahead or behind.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { prepareCourseDocument } from './courseDocument'

const MINUTE = 60_000
const SERVER_TIME = Date.UTC(2026, 0, 1)
let signOut: () => void
beforeEach(() => {
  signOut = bindAccessTokenProvider(() => 'token', 'learner', 'session', null)
})
afterEach(() => {
  signOut()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const open = () => prepareCourseDocument('https://course.test', 'l', new AbortController().signal)

function setClocks(
  aheadMs: number,
  date: string | undefined = new Date(SERVER_TIME).toUTCString(),
) {
  // Only Date is faked, so real timers keep running.
  vi.useFakeTimers({ now: SERVER_TIME + aheadMs, toFake: ['Date'] })
  const expiresAt = SERVER_TIME + 10 * MINUTE
  const grant = { ticket: 'a.b', expiresAt, mediaPlayback: { clip: { ticket: 't', expiresAt } } }
  vi.stubGlobal('fetch', async () => Response.json(grant, date ? { headers: { date } } : {}))
}

// One minute is still tolerated, so the expiry stays and 10 − 1 = 9 minutes remain. Thirty minutes
// are corrected.
it.each([
  { aheadMs: MINUTE, leftMs: 9 * MINUTE, why: 'an answer may take that long' },
  { aheadMs: 30 * MINUTE, leftMs: 10 * MINUTE, why: 'the clock is fast' },
  { aheadMs: -30 * MINUTE, leftMs: 10 * MINUTE, why: 'the clock is slow' },
])('admits for $leftMs ms by a clock that is $aheadMs ms ahead: $why', async (given) => {
  setClocks(given.aheadMs)
  const { expiresAt, mediaPlayback } = await open()
  expect(expiresAt - Date.now()).toBe(given.leftMs)
  expect(mediaPlayback!.clip!.expiresAt).toBe(expiresAt)
})

it('takes the device at its word when the answer names no time', async () => {
  // Uncorrected, the grant ended 20 minutes ago.
  setClocks(30 * MINUTE, '')
  await expect(open()).rejects.toThrow('Invalid course document authorization.')
})
