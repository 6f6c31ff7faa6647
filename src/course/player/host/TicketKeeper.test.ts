/*
 * Runs the keeper on a fake clock that starts at zero, with a stubbed `fetch` that notes when it
 * was asked and can be switched to failing. Each test starts a keeper with an opening grant of
 * chosen lifetime, moves the clock or the app state, and reads the snapshot, the injected scripts
 * or the request times. Because time begins at zero, a lifetime is also the moment of expiry.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import type { CourseDocument } from '@/course/content/courseDocument'
import { accessTokenOwner, bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { simulateAppState } from '@/platform/app-state/index.node'
import { TicketKeeper } from './TicketKeeper'

const MINUTE = 60_000
const ORIGIN = 'https://course.test'
let server: { up: boolean; askedAt: number[] }
let signOut: () => void

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  server = { up: true, askedAt: [] }
  vi.stubGlobal('fetch', async () => {
    server.askedAt.push(Date.now())
    // Tickets are numbered by request, so `new.2` shows that the server was asked twice. Failed
    // requests count as well.
    const grant = { ticket: `new.${server.askedAt.length}`, expiresAt: Date.now() + 12 * MINUTE }
    return Response.json(grant, { status: server.up ? 200 : 503 })
  })
  signOut = bindAccessTokenProvider(() => 'token', 'learner', 'session', null)
})
afterEach(() => {
  simulateAppState('active')
  signOut()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function started(lifetimeMs: number, change: Partial<CourseDocument> = {}) {
  const keeper = new TicketKeeper()
  const scripts: string[] = []
  const grant = { ticket: 'opened.with', expiresAt: lifetimeMs }
  const document = { origin: ORIGIN, owner: accessTokenOwner(), grant, ...change }
  // `start` returns its own cleanup, which ends timers and subscriptions even when an expectation
  // fails.
  onTestFinished(
    keeper.start({
      lessonId: 'l',
      pageUrl: `${ORIGIN}/page/`,
      document,
      inject: (script) => scripts.push(script),
    }),
  )
  // Advancing by nothing still lets pending promises settle, so the first admission is done when
  // the test goes on.
  await vi.advanceTimersByTimeAsync(0)
  return {
    keeper,
    scripts,
    // Read from the source the page was loaded with, which a later renewal leaves alone.
    firstTicket: () => keeper.getSnapshot().source?.headers?.['X-Mivelo-Course-Session'],
  }
}

// The remaining time must exceed the minimum: 60 s is not enough, 61 s is. A grant for another
// owner or origin is passed over however long it lasts.
it.each([
  { why: 'lasts 61 s', lifetimeMs: 61_000, ticket: 'opened.with' },
  { why: 'lasts 60 s', lifetimeMs: 60_000, ticket: 'new.1' },
  {
    why: 'is somebody else’s',
    lifetimeMs: 10 * MINUTE,
    change: { owner: 'other' },
    ticket: 'new.1',
  },
  {
    why: 'is another origin’s',
    lifetimeMs: 10 * MINUTE,
    change: { origin: 'https://other.test' },
    ticket: 'new.1',
  },
])(
  'loads the page with $ticket when the lesson’s grant $why',
  async ({ lifetimeMs, change, ticket }) => {
    expect((await started(lifetimeMs, change)).firstTicket()).toBe(ticket)
  },
)

it('renews five minutes ahead and on every return, inside the page that is loaded', async () => {
  const { scripts, firstTicket } = await started(12 * MINUTE)
  await vi.advanceTimersByTimeAsync(8 * MINUTE)
  // The renewal at 7 minutes set the next one for 14, but going to the background cancels that
  // timer. The next request therefore comes with the return, at 8 + 20 = 28 minutes.
  simulateAppState('background')
  await vi.advanceTimersByTimeAsync(20 * MINUTE)
  simulateAppState('active')
  await vi.advanceTimersByTimeAsync(0)
  expect(server.askedAt).toEqual([7 * MINUTE, 28 * MINUTE])
  expect(scripts).toEqual([expect.stringContaining('new.1'), expect.stringContaining('new.2')])
  // The page's source stays the same, since a changed one would load the page anew. New tickets
  // travel by script.
  expect(firstTicket()).toBe('opened.with')
})

it('tries again every 15 s, and gives up half a minute after the ticket has run out', async () => {
  const { keeper } = await started(12 * MINUTE)
  server.up = false
  // Stops one millisecond before expiry. The first failure without a valid ticket comes at 12:00
  // and starts the 30 s of patience, so the keeper still holds on at 12:29.999 and gives up at
  // 12:30.
  await vi.advanceTimersByTimeAsync(12 * MINUTE - 1)
  expect(server.askedAt.slice(0, 2)).toEqual([7 * MINUTE, 7 * MINUTE + 15_000])
  await vi.advanceTimersByTimeAsync(30_000)
  expect(keeper.getSnapshot().stopReason).toBeNull()
  await vi.advanceTimersByTimeAsync(1)
  expect(keeper.getSnapshot()).toEqual({ source: null, stopReason: 'failure' })
})

it('goes on when the network comes back a moment after the learner, whose ticket has run out', async () => {
  const { keeper, scripts } = await started(12 * MINUTE)
  simulateAppState('background')
  await vi.advanceTimersByTimeAsync(20 * MINUTE)
  server.up = false
  simulateAppState('active')
  // The request on return fails at once and the next follows after 2 s, by which time the server
  // answers. The one script is that renewal.
  await vi.advanceTimersByTimeAsync(1000)
  server.up = true
  await vi.advanceTimersByTimeAsync(1000)
  expect([keeper.getSnapshot().stopReason, scripts.length]).toEqual([null, 1])
})

it.each([
  { lesson: 'one that comes back after a long gap', change: {}, isPatient: true },
  { lesson: 'one without a ticket of its own', change: { owner: 'other' }, isPatient: false },
])('waits for the services with $lesson: $isPatient', async ({ change, isPatient }) => {
  // With lifetime 0 the learner's own grant has already run out, which earns retries every 2 s;
  // the one at 30 s succeeds. A foreign grant counts as none, so the first failure ends the run.
  server.up = false
  const { keeper } = await started(0, change)
  await vi.advanceTimersByTimeAsync(29_000)
  expect(keeper.getSnapshot().stopReason).toBe(isPatient ? null : 'failure')
  server.up = true
  await vi.advanceTimersByTimeAsync(1000)
  expect(keeper.getSnapshot().source !== null).toBe(isPatient)
})

it('outlives a new binding of the same learner', async () => {
  const { keeper } = await started(12 * MINUTE)
  // The owner check waits for a microtask, and by then the same learner is bound again.
  signOut()
  signOut = bindAccessTokenProvider(() => 'token', 'learner', 'session', null)
  await vi.advanceTimersByTimeAsync(0)
  expect(keeper.getSnapshot().stopReason).toBeNull()
})
