import { describe, expect, it } from 'vitest'
import { AppApiError, PlaybackFailureError } from '@/lib/errors/requestErrors'
import { ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { errorMessage, isMediaDownloadTimeout, optionalErrorMessage } from './errorMessage'

const FALLBACK = '请稍后重试。'
const refused = (status: number) => new AppApiError(new Response(null, { status }))
const fault = (change: Partial<ContractFault>): ContractFault => ({
  code: 'x',
  category: 'unknown',
  recovery: 'none',
  message: 'x',
  ...change,
})

describe('errorMessage', () => {
  it.each([
    { error: refused(401), text: '请重新登录后再试。', why: 'the sign-in has run out' },
    {
      error: refused(503),
      text: '服务暂时不可用，请稍后重试。',
      why: 'status goes before recovery',
    },
    { error: refused(500), text: '操作失败，请重新读取后再试。', why: 'the outcome is unknown' },
    {
      error: refused(429),
      text: '请求过于频繁，请稍后重试。',
      why: 'the server asks for patience',
    },
    { error: refused(404), text: FALLBACK, why: 'the caller knows best what is missing' },
    {
      error: new ContractError(fault({ category: 'network', recovery: 'reconcile' })),
      text: '操作失败，请重新读取后再试。',
      why: 'recovery goes before the network',
    },
    {
      error: new ContractError(fault({ category: 'session-ended' })),
      text: '登录账号已更改，请重新操作。',
      why: 'the account has changed',
    },
    {
      error: new ContractError(fault({ category: 'session-ended', recovery: 'reauthenticate' })),
      text: '请重新登录后再试。',
      why: 'signing in again solves both',
    },
    {
      error: fault({ category: 'timeout' }),
      text: '网络连接超时，请重试。',
      why: 'a bare fault record is read like its error',
    },
    {
      error: new TypeError('Failed to fetch'),
      text: '网络连接失败，请稍后重试。',
      why: "it is the platform's own failure",
    },
    {
      error: Object.assign(new TypeError('Failed to fetch'), { status: 400 }),
      text: FALLBACK,
      why: 'a status proves that the server was reached',
    },
    {
      error: new PlaybackFailureError({ domain: 'java.net.SocketException', causes: [] }),
      text: '播放失败，请重试。',
      why: 'playback speaks for itself, whatever broke it',
    },
    {
      error: new DOMException('network', 'AbortError'),
      text: FALLBACK,
      why: 'nobody failed when the caller left',
    },
    { error: 'timeout', text: FALLBACK, why: 'a text is no error' },
    { error: null, text: FALLBACK, why: 'nothing was thrown' },
  ])('says $text when $why', ({ error, text }) => {
    expect(errorMessage(error, FALLBACK)).toBe(text)
  })

  it('is silent without an error where one is optional', () => {
    expect(optionalErrorMessage(undefined, FALLBACK)).toBeNull()
    expect(optionalErrorMessage(refused(404), FALLBACK)).toBe(FALLBACK)
  })
})

it.each([
  { value: 'timeout', expected: false, why: 'a text is no error' },
  { value: new Error('The operation was aborted.'), expected: true, why: 'its message says so' },
  { value: new Error('the request Timed  Out'), expected: true, why: 'letter case is free' },
  { value: new Error('disk full'), expected: false, why: 'it is another failure' },
])('takes $value for a media time-out: $expected, as $why', ({ value, expected }) => {
  expect(isMediaDownloadTimeout(value)).toBe(expected)
})
