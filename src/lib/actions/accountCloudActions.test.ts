import { onlineManager } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { crypto } from '@/platform/crypto'
import {
  aiConsentAction,
  type ClipQualificationIntent,
  clipQualificationAction,
  playbackWindowAction,
  type PlaybackWindowIntent,
} from './accountCloudActions'
import { accountCloudAction } from './cloudAction'
import { validatePlaybackWindow } from './playbackWindow'

const DIGEST = 'ab'.repeat(32)

const application = setUpApplication()
let account: TestAccount
let clip: string
let signOut = () => {}
const requests = vi.fn()

beforeEach(async () => {
  account = await application.control.createAccount({ manager: true })
  signOut = application.signIn(account)
  clip = crypto.randomUuid()
  application.control.addClip({ id: clip, mediaDigest: DIGEST, startMs: 0, endMs: 1_000 })
  requests.mockClear()
  application.control.plan(({ path }) => void requests(path))
})
afterEach(() => {
  onlineManager.setOnline(true)
  signOut()
})

const from = { expectedStartMs: 0, expectedEndMs: 1_000 }
const moveTo = (startMs: number, change: Partial<PlaybackWindowIntent> = {}) =>
  playbackWindowAction.prepare({ clip, startMs, endMs: 900, ...from, ...change })
const windowPath = () => `/v1/clips/${clip}/playback-window`

it('is done when the server has confirmed it', async () => {
  const operation = moveTo(100)
  const phases: string[] = []
  operation.subscribe(() => phases.push(operation.snapshot().execution.phase))
  expect(operation.snapshot()).toMatchObject({ execution: { phase: 'prepared' } })
  const [receipt, same] = await Promise.all([operation.confirm(), operation.confirm()])
  expect(same).toBe(receipt)
  expect(receipt).toMatchObject({ operationId: operation.id, result: { startMs: 100, endMs: 900 } })
  expect(requests).toHaveBeenCalledOnce()
  expect(new Set(phases)).toEqual(new Set(['running', 'completed']))

  const { execution } = operation.snapshot()
  if (execution.phase !== 'completed') throw new Error(execution.phase)
  const keptMs = Date.parse(execution.resultExpiresAt!) - Date.parse(execution.completedAt)
  expect(keptMs).toBe(86_400_000)
  expect(operation.snapshot()).toBe(operation.snapshot())

  signOut()
  expect(operation.snapshot()).toMatchObject({ availability: 'closed' })
  await expect(operation.confirm()).rejects.toMatchObject({ fault: { category: 'session-ended' } })
})

it('is sent again, as the same operation, when it could not leave the device', async () => {
  onlineManager.setOnline(false)
  const operation = moveTo(100)
  await expect(operation.confirm()).rejects.toMatchObject({
    phase: 'retryable',
    fault: { code: 'network-unavailable', category: 'network', recovery: 'retry' },
  })
  expect(moveTo(100)).toBe(operation)
  expect(() => moveTo(200)).toThrow('before replacing it')
  onlineManager.setOnline(true)
  expect(await operation.confirm()).toMatchObject({ operationId: operation.id })
})

it.each([
  { why: 'its answer was lost', fault: { drop: 'answer' as const } },
  { why: 'its answer came too late', fault: { delayMs: 20_000 } },
])('is never sent again when $why: it may have arrived', async ({ fault }) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  application.control.plan({ path: windowPath(), ...fault })
  const operation = moveTo(100)
  const unknown = { phase: 'uncertain', fault: { code: 'cloud-response-unknown' } }
  const failure = expect(operation.confirm()).rejects.toMatchObject(unknown)
  while (!requests.mock.calls.length) await new Promise(setImmediate)
  await vi.advanceTimersByTimeAsync(15_000)
  await failure
  vi.useRealTimers()
  const sent = requests.mock.calls.length
  await expect(operation.confirm()).rejects.toMatchObject(unknown)
  expect(requests).toHaveBeenCalledTimes(sent)
  expect(operation.snapshot().execution).toMatchObject({ phase: 'uncertain' })
  expect(() => moveTo(200)).toThrow('before replacing it')
})

it('leaves the subject free when the server refuses', async () => {
  const refused = moveTo(100, { expectedEndMs: 999 }).confirm()
  await expect(refused).rejects.toMatchObject({
    phase: 'rejected',
    fault: { category: 'conflict' },
  })
  await moveTo(100).confirm()
})

it('lets only one of two prepared changes go out', async () => {
  const [first, second] = [moveTo(100), moveTo(200)]
  const confirmed = first.confirm()
  await expect(second.confirm()).rejects.toMatchObject({
    fault: {
      code: 'cloud-subject-unresolved',
      message: 'Resolve the previous operation for this subject before submitting this intent.',
    },
  })
  await confirmed
  expect(requests).toHaveBeenCalledOnce()
})

const confirmed = {
  clipId: 'c',
  startMs: 0,
  endMs: 5,
  mediaDigest: DIGEST,
  available: true,
  notificationRevision: 1,
  resourceVersions: '{"clip":1,"media":-1}',
}

it.each([
  { endMs: 6 },
  { clipId: 'd' },
  { mediaDigest: DIGEST.toUpperCase() },
  { available: 1 },
  { notificationRevision: 0 },
  { resourceVersions: { clip: 0 } },
  { resourceVersions: '{' },
])('confirms no window with %o', (change) => {
  validatePlaybackWindow(confirmed, 'c', 0, 5)
  expect(() => validatePlaybackWindow({ ...confirmed, ...change }, 'c', 0, 5)).toThrow(
    'Invalid server-confirmed playback window.',
  )
})

it('does not trust an answer that confirms something else', async () => {
  application.control.plan({ path: windowPath(), status: 200, json: confirmed })
  await expect(moveTo(100).confirm()).rejects.toMatchObject({
    phase: 'uncertain',
    fault: { code: 'invalid-confirmation', category: 'validation', recovery: 'reconcile' },
  })
})

it('takes a clip back, with a reason', async () => {
  const judge = (verdict: Partial<ClipQualificationIntent>) =>
    clipQualificationAction.prepare({
      clip,
      qualified: false,
      expectedQualified: true,
      ...verdict,
    })
  expect(() => judge({})).toThrow('Invalid clip qualification intent.')
  expect(() => judge({ qualified: true, reason: 'accent' })).toThrow(
    'Invalid clip qualification intent.',
  )
  expect((await judge({ reason: 'accent' }).confirm()).result).toBeUndefined()
})

it('changes the consent of the learner who was asked, and of nobody else', async () => {
  const version = application.control.settings.aiConsentVersion
  const owner = accessTokenOwner()
  const consent = (accepted: boolean, of = owner) =>
    aiConsentAction.prepare({ version, accepted, owner: of }).confirm()
  expect((await consent(true)).result).toMatchObject({ requiredVersion: version, accepted: true })
  expect((await consent(false)).result).toMatchObject({ requiredVersion: version, accepted: false })
  await expect(consent(true, 'somebody else')).rejects.toMatchObject({ phase: 'retryable' })
  application.control.plan({
    path: '/v1/me/ai-consent',
    status: 200,
    json: { requiredVersion: 'newer', accepted: true },
  })
  await expect(consent(true)).rejects.toThrow('Invalid AI consent acknowledgement.')
})

it('limits an input to 65536 bytes', () => {
  const text = accountCloudAction({
    key: 'test.text',
    endpointContract: 'test:committed-204',
    decode: String,
    subject: () => 'text',
    request: async () => undefined,
    result: () => undefined,
  })
  const fitting = 'あ'.repeat(21_844) + 'aa' // 65534 bytes and two quotes
  expect(text.prepare(fitting).id).toBeTruthy()
  expect(() => text.prepare(`${fitting}a`)).toThrow('within the operation size limit')
})

it('knows every action by a key of its own', () => {
  const define = (key: string, endpointContract = 'x:committed-204') =>
    accountCloudAction({
      key,
      endpointContract,
      decode: String,
      subject: String,
      request: async () => undefined,
      result: () => undefined,
    })
  expect(() => define('clip.qualification')).toThrow(
    'Duplicate cloud action registration: clip.qualification',
  )
  expect(() => define('Upper')).toThrow('needs a registered endpoint contract')
  expect(() => define('lower', '')).toThrow('needs a registered endpoint contract')
})
