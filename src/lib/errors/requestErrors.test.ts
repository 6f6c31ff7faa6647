import { afterEach, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { ContractError, type FaultCategory, type FaultRecovery } from '@/lib/errors/contractFault'
import { setFaultSink } from '@/lib/telemetry/monitoring'
import {
  AppApiError,
  capturePlaybackFault,
  httpFault,
  isRecoverableNetworkError,
  NetworkUnavailableError,
  PlaybackFailureError,
  type ApiProblem,
} from './requestErrors'

afterEach(() => setInterfaceLanguage('zh-CN'))

const refused = (status: number, problem?: object, requestId = '') =>
  new AppApiError(
    new Response(null, { status, headers: requestId ? { 'x-request-id': requestId } : {} }),
    problem as ApiProblem,
  )

it.each([
  [401, 'authorization', 'reauthenticate'],
  [403, 'authorization', 'none'],
  [404, 'validation', 'change-input'],
  [408, 'unknown', 'reconcile'],
  [412, 'conflict', 'change-input'],
  [429, 'network', 'retry'],
  [302, 'unknown', 'reconcile'],
  [503, 'unknown', 'reconcile'],
])('judges status %i: %s, %s', (status, category, recovery) => {
  expect(httpFault(status, 'c', 'm')).toEqual({ code: 'c', message: 'm', category, recovery })
})

it('keeps the words of the server for us, and speaks the language of the learner', () => {
  const error = refused(500, { code: 7, title: 'Broken' }, 'r1')
  expect(error).toMatchObject({
    code: undefined,
    requestId: 'r1',
    message: '请求失败，请稍后重试。',
    fault: { code: 'http-500', message: 'Broken' },
  })
  expect(refused(500, { requestId: 'r2' }, 'r1')).toMatchObject({
    requestId: 'r2',
    fault: { message: 'App API request failed with HTTP 500.' },
  })
  setInterfaceLanguage('en')
  expect(error.message).toMatch(/^[A-Z][a-z]/)
})

const fault = (category: FaultCategory, recovery: FaultRecovery) =>
  new ContractError({ code: 'c', category, recovery, message: 'network' })
const named = (name: string, message = '') => Object.assign(new Error(message), { name })
const playback = (...causes: object[]) =>
  new PlaybackFailureError({ domain: 'd', causes } as PlaybackFailureError['cause'])
const connection = {
  domain: 'androidx.media3.x',
  codeName: 'ERROR_CODE_IO_NETWORK_CONNECTION_FAILED',
}

it.each([
  ['a cancellation', named('AbortError', 'network'), false],
  ['no network', new NetworkUnavailableError(), true],
  ['a lost Connection', new Error('Connection reset'), true],
  ['another error', new Error('disk full'), false],
  ['a text', 'network', false],
  ['status 503', refused(503), true],
  ['status 404', refused(404), false],
  ['a fault to retry', fault('timeout', 'retry'), true],
  ['a fault to look into', fault('network', 'reconcile'), false],
  [
    'a playback refused for now',
    playback({ domain: 'd', httpStatus: 503 }, { domain: 'd', httpStatus: 429 }),
    true,
  ],
  [
    'a playback refused for good',
    playback({ domain: 'd', httpStatus: 503 }, { domain: 'd', httpStatus: 404 }),
    false,
  ],
  [
    'a cancelled playback',
    playback({ domain: 'NSURLErrorDomain', code: -999, httpStatus: 503 }),
    false,
  ],
  ['a playback without a connection', playback(connection), true],
  ['a playback nobody can explain', playback({}), false],
])('knows whether to try again after %s', (_what, error, recoverable) => {
  expect(isRecoverableNetworkError(error)).toBe(recoverable)
})

it('groups failed playbacks by what the player said', () => {
  const sink = vi.fn()
  setFaultSink(sink)
  capturePlaybackFault('feed', named('E'), { clipId: 'c', stepId: '' })
  capturePlaybackFault('recall', playback({ domain: 'x', httpStatus: 403 }))
  setFaultSink(undefined)
  expect(sink.mock.calls.flat()).toMatchObject([
    { fingerprint: ['playback', 'feed', 'E', 'unknown'], extra: { clip_id: 'c' } },
    { fingerprint: ['playback', 'recall', 'd', 'http_403'], tags: { http_status: 403 } },
  ])
  expect(sink.mock.calls[0]![0].extra).toEqual({ clip_id: 'c' })
})
