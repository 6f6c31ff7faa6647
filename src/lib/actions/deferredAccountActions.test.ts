import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setDeviceForeground, setDeviceNetwork } from '@/lib/device/deviceEnvironment'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { AuthenticationRequiredError } from '@/lib/app-api/apiClient'
import { AppApiError, NetworkRequestError } from '@/lib/errors/requestErrors'
import type { Stop } from '@/lib/state/stateScope'
import { WorkOwner } from '@/lib/work/workScheduler'
import {
  deferredAccountAction,
  type DeferredAccountActionDefinition,
} from './deferredAccountActions'
import type { SendPolicy } from './deferredSender'
import { deferredQueue } from './deferredQueue'

type Word = { word: string; note?: string }

let actions = 0
let account: string
let signOut: () => void
const stops: Stop[] = []

const signIn = (session = 'sess_1') => {
  signOut = bindAccessTokenProvider(() => null, account, session, null)
}

beforeEach(() => {
  // Storage and the work scheduler go on by themselves; only the clock is fake.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  account = `user_${(actions += 1)}`
  signIn()
})
afterEach(() => {
  stops.splice(0).forEach((stop) => stop())
  signOut()
  setDeviceForeground(true)
  setDeviceNetwork('unknown', null)
  vi.useRealTimers()
})

/** An action whose server answers as the test says: with an error, or by accepting. */
function createAction(send: SendPolicy = { maxWaitMs: 0 }) {
  const sent: string[] = []
  const confirmed: string[] = []
  const server = { answer: (_word: string): unknown => undefined }
  const definition: DeferredAccountActionDefinition<Word> = {
    key: `test.${actions}`,
    send,
    decode(input) {
      const { word, note } = input as Word
      if (!word) throw new Error('Invalid word.')
      return { word, note }
    },
    idFor: ({ word }) => word,
    async submit({ word }, id) {
      sent.push(id)
      const error = await server.answer(word)
      if (error) throw error
    },
    onConfirmed: ({ word }) => void confirmed.push(word),
  }
  const action = deferredAccountAction(definition)
  return {
    ...action,
    sent,
    confirmed,
    server,
    observe() {
      const stop = action.observe(account)
      stops.push(stop)
      return stop
    },
    entries: () => deferredQueue(account, definition).read(),
  }
}

/** Waits in real time, and lets due timers fire meanwhile. The clock stands still. */
async function until(condition: () => boolean | Promise<boolean>): Promise<void> {
  const deadline = performance.now() + 60_000
  while (!(await condition())) {
    if (performance.now() > deadline) throw new Error('It never came to that.')
    await vi.advanceTimersByTimeAsync(0)
    await sleep(2)
  }
}
const settle = async () => {
  for (let tries = 0; tries < 25; tries += 1) {
    await vi.advanceTimersByTimeAsync(0)
    await sleep(2)
  }
}

const refusal = (status: number) => new AppApiError(new Response(null, { status }))
const strict = { maxWaitMs: 0 }
const limited = { maxWaitMs: 60_000, maxAttempts: 5 }

it.each([
  { send: strict, error: refusal(503), pauses: [1, 2, 4, 8, 16, 32, 64, 64], why: 'a busy server' },
  { send: strict, error: refusal(401), pauses: [1, 2], why: 'a refused token' },
  { send: strict, error: new AuthenticationRequiredError(), pauses: [1, 2], why: 'no token' },
  { send: strict, error: refusal(404), pauses: [1, 2], why: 'a gateway without its server' },
  { send: strict, error: refusal(422), pauses: [], rejected: true, why: 'a refusal' },
  { send: limited, error: refusal(503), pauses: [1, 2, 4, 8], why: 'a busy server' },
  { send: limited, error: refusal(404), pauses: [1, 2, 4, 8], why: 'a gateway without its server' },
  { send: limited, error: refusal(401), pauses: [], why: 'a refused token' },
  { send: limited, error: refusal(422), pauses: [], why: 'a refusal' },
])(
  'pauses $pauses seconds after $why ($send.maxAttempts sends at most)',
  async ({ send, error, pauses, rejected }) => {
    const action = createAction(send)
    action.server.answer = () => error
    await action.save({ word: 'a' })
    action.observe()
    for (const [index, seconds] of pauses.entries()) {
      const claimedFor = 60_000
      let pause = claimedFor
      await until(async () => {
        const [entry] = await action.entries()
        pause = entry!.availableAt - Date.now()
        return entry!.attempts === index + 1 && pause !== claimedFor
      })
      expect([pause, action.sent.length]).toEqual([seconds * 1_000, index + 1])
      await vi.advanceTimersByTimeAsync(pause)
    }
    await until(() => action.sent.length === pauses.length + 1)
    if (send === limited) await until(async () => (await action.entries()).length === 0)
    if (rejected) await until(async () => (await action.entries())[0]!.rejected === true)
    expect(action.confirmed).toEqual([])
  },
)

it.each([
  { send: strict, status: 403, why: 'refuses the account' },
  { send: strict, status: 425, why: 'finds it too early' },
  { send: strict, status: 426, why: 'demands an update' },
  { send: limited, status: 426, why: 'demands an update' },
])(
  'keeps an entry while the server $why ($send.maxAttempts sends at most)',
  async ({ send, status }) => {
    const action = createAction({ ...send, maxWaitMs: 0 })
    action.server.answer = () => (action.sent.length <= 6 ? refusal(status) : undefined)
    await action.save({ word: 'a' })
    action.observe()
    for (let sends = 1; sends <= 6; sends += 1) {
      await until(
        async () => action.sent.length === sends && (await action.entries())[0]!.attempts === 0,
      )
      await vi.advanceTimersByTimeAsync(64_000)
    }
    await until(() => action.confirmed.length === 1)
  },
)

it('sends what was saved while the clock was a day ahead, and what came after it', async () => {
  const action = createAction()
  const now = Date.now()
  vi.setSystemTime(now + 24 * 60 * 60 * 1_000)
  await action.save({ word: 'a' })
  vi.setSystemTime(now)
  await action.save({ word: 'b' })
  action.observe()
  await until(() => action.confirmed.length === 2)
  expect(action.sent).toEqual(['a', 'b'])
})

it('lets the screen be renewed while the server is slow to answer', async () => {
  const action = createAction()
  const answer = Promise.withResolvers<void>()
  action.server.answer = () => answer.promise
  await action.save({ word: 'a' })
  action.observe()
  await until(() => action.sent.length === 1)
  const renew = vi.fn()
  new WorkOwner().defer('renew', renew, 'refresh')
  await until(() => renew.mock.calls.length === 1)
  answer.resolve()
  await until(() => action.confirmed.length === 1)
})

it('sends in order, past what was refused, and what was refused once more when asked', async () => {
  const action = createAction()
  let answers: unknown[] = [new NetworkRequestError('gone'), undefined, refusal(422), undefined]
  action.server.answer = () => answers.shift()
  for (const word of ['a', 'b', 'c']) await action.save({ word })
  action.observe()
  await until(async () => (await action.entries())[0]!.availableAt === Date.now() + 1_000)
  await settle()
  expect(action.sent).toEqual(['a']) // the others wait for it

  await vi.advanceTimersByTimeAsync(1_000)
  await until(() => action.confirmed.length === 2)
  expect(action.sent).toEqual(['a', 'a', 'b', 'c'])
  expect(await action.pending(account)).toEqual([])

  await action.retryRejected(account, ({ word }) => word === 'a')
  await settle()
  expect(action.sent).toHaveLength(4)
  await action.retryRejected(account, ({ word }) => word === 'b')
  await until(() => action.confirmed.includes('b'))
  expect(await action.entries()).toEqual([])
})

it('lets nobody wait behind an entry of a limited queue, and the oldest go first', async () => {
  const action = createAction(limited)
  action.server.answer = (word) => (word === 'a' ? refusal(503) : undefined)
  await action.save({ word: 'a' })
  action.observe()
  await until(() => action.sent.length === 1)
  await action.save({ word: 'b' })
  await until(() => action.confirmed.length === 1)

  setDeviceForeground(false)
  await vi.advanceTimersByTimeAsync(60_000)
  await action.save({ word: 'c' })
  setDeviceForeground(true)
  await until(() => action.confirmed.length === 2)
  expect(action.sent).toEqual(['a', 'b', 'a', 'c'])
})

it('keeps one entry for an id, and sends a refused one again when it is saved again', async () => {
  const action = createAction()
  const first = await action.save({ word: 'a', note: 'first' })
  expect(await action.save({ word: 'a', note: 'second' })).toEqual(first)
  action.server.answer = () => refusal(422)
  action.observe()
  await until(async () => (await action.entries())[0]?.rejected === true)
  const [refused] = await action.entries()

  setDeviceNetwork('none', false)
  await vi.advanceTimersByTimeAsync(5_000)
  await action.save({ word: 'a', note: 'third' })
  expect(await action.entries()).toEqual([
    { ...refused, rejected: false, availableAt: refused!.queuedAt + 5_000 },
  ])
})

it('sends an interrupted entry again a minute after it was claimed, in the next session too', async () => {
  const action = createAction()
  let answer = () => {}
  action.server.answer = () => new Promise<void>((resolve) => (answer = resolve))
  await action.save({ word: 'a' })
  const stop = action.observe()
  await until(() => action.sent.length === 1)
  stop()
  answer()
  await settle()
  expect(action.confirmed).toEqual([])

  signOut()
  signIn('sess_2')
  action.server.answer = () => undefined
  action.observe()
  await settle()
  expect(action.sent).toEqual(['a'])
  await vi.advanceTimersByTimeAsync(60_000)
  await until(() => action.confirmed.length === 1)
  expect(action.sent).toEqual(['a', 'a'])
})

it.each([
  { away: () => setDeviceForeground(false), back: () => setDeviceForeground(true), why: 'hidden' },
  {
    away: () => setDeviceNetwork('none', false),
    back: () => setDeviceNetwork('wifi', true),
    why: 'offline',
  },
])('sends nothing while it is $why, and everything at once afterwards', async ({ away, back }) => {
  const action = createAction()
  action.observe()
  away()
  await action.save({ word: 'a' })
  await settle()
  expect(action.sent).toEqual([])
  back()
  await until(() => action.confirmed.length === 1)
})

it('keeps the receipts of its changes for a day', async () => {
  const action = createAction()
  action.observe()
  const receipts = async () =>
    (await getDeviceDatabase()).getAll(
      'SELECT id FROM local_device_receipts WHERE resource_id LIKE ?',
      [`%"${account}"%`],
    )
  for (const word of ['a', 'b']) {
    await vi.advanceTimersByTimeAsync(25 * 60 * 60 * 1_000)
    await action.save({ word })
    await until(async () => (await action.entries()).length === 0)
  }
  const ofOneEntry = 3
  await until(async () => (await receipts()).length === ofOneEntry)
})

it('can be read while something is being saved', async () => {
  const action = createAction()
  const [, entries] = await Promise.all([action.save({ word: 'a' }), action.pending(account)])
  expect(entries.length).toBeLessThan(2)
})

it('takes only what is valid, and only from somebody', async () => {
  const action = createAction()
  await expect(action.save({ word: '' })).rejects.toThrow('Invalid word.')
  signOut()
  await expect(action.save({ word: 'a' })).rejects.toThrow(
    'An account is required to save this action.',
  )
  expect(() => action.observe()).toThrow('An active account session is required')
})
