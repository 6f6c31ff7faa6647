import { expect, it } from 'vitest'
import {
  buildServiceProbeTargets,
  isValidServiceProbeResponse,
  resolveClerkFrontendApiHost,
} from './serviceProbes'

const keyFor = (host: string) => `pk_live_${Buffer.from(host).toString('base64url')}`

it.each([
  [keyFor('Clerk.pelto.test$'), 'clerk.pelto.test'],
  [` pk_test_${Buffer.from('clerk.pelto.test$').toString('base64')} `, 'clerk.pelto.test'],
  [keyFor('localhost$'), undefined],
  [keyFor('a.test/path$'), undefined],
  [keyFor('a.test:80$'), undefined],
  [keyFor('user@a.test$'), undefined],
  ['pk_live_A=B=', undefined],
  ['pk_live_AAAAA', undefined],
  ['sk_live_Y2xlcms', undefined],
  ['', undefined],
])('finds the sign-in service of the key "%s"', (key, host) => {
  expect(resolveClerkFrontendApiHost(key)).toBe(host)
})

it('asks only services that have an address', () => {
  const key = keyFor('auth.test$')
  const lines = (...settings: Parameters<typeof buildServiceProbeTargets>) =>
    buildServiceProbeTargets(...settings).map(({ method, url }) => `${method} ${url}`)
  expect(lines('https://API.test/v2//', 'https://media.test', key, false)).toEqual([
    'GET https://API.test/v2/health/live',
    'HEAD https://media.test/course/capabilities.json',
    'GET https://auth.test/v1/environment',
  ])
  expect(lines('ftp://api.test', ' ', key, true)).toEqual([])
})

it.each([
  { isSuccess: true, valid: true },
  { isSuccess: false, valid: false },
  { isSuccess: true, type: 'Text/HTML; charset=utf-8', valid: false },
  { isSuccess: true, type: 'application/xhtml+xml', valid: false },
  { isSuccess: true, finalUrl: 'https://API.test/elsewhere', valid: true },
  { isSuccess: true, finalUrl: 'https://portal.test/', valid: false },
  { isSuccess: true, finalUrl: 'nonsense', valid: false },
])('tells the service from a portal: %o', ({ isSuccess, type = null, finalUrl, valid }) => {
  const isRedirected = finalUrl !== undefined
  expect(isValidServiceProbeResponse(isSuccess, type, isRedirected, finalUrl, 'api.test')).toBe(
    valid,
  )
})
