/*
 * Checks readAppEnvironment against one valid set of settings, in which the tests replace single
 * values. Importing the module already reads the process's own settings once, so those must be
 * valid too or no test here runs.
 */
import { expect, it } from 'vitest'
import { readAppEnvironment } from './appEnvironment'

/**
 * The capital letters, the default port, the last slash and the spaces around the key are all
 * there to be removed.
 */
const settings = {
  apiBaseUrl: 'https://API.pelto.test:443/v2/',
  mediaWorkerBaseUrl: 'https://media.pelto.test',
  clerkPublishableKey: ' pk_live_key ',
}

it('writes the addresses in one way', () => {
  expect(readAppEnvironment(settings)).toEqual({
    name: 'production',
    apiBaseUrl: 'https://api.pelto.test/v2',
    mediaWorkerBaseUrl: 'https://media.pelto.test',
    clerkPublishableKey: 'pk_live_key',
    storageNamespace: 'app-state:production:api.pelto.test:pk_live_key',
  })
  // 8443 is not the default port of https, so the host keeps it and the namespace differs from
  // that of the same host without it.
  const withPort = readAppEnvironment({ ...settings, apiBaseUrl: 'https://api.pelto.test:8443' })
  expect(withPort.storageNamespace).toBe('app-state:production:api.pelto.test:8443:pk_live_key')
})

const NO_EXTRAS = 'cannot contain credentials, query parameters, or a fragment.'
const NO_LOOPBACK = 'must use a non-loopback HTTPS endpoint.'

// The order of the checks decides the message: an http address passes the protocol check and fails
// only at the last one.
it.each([
  ['', 'is required.'],
  ['ftp://api.pelto.test', 'must use http or https.'],
  ['http://api.pelto.test', NO_LOOPBACK],
  ['https://localhost/v1', NO_LOOPBACK],
  ['https://127.0.0.1', NO_LOOPBACK],
  ['https://[::1]', NO_LOOPBACK],
  ['https://user@api.pelto.test', NO_EXTRAS],
  ['https://api.pelto.test/?a=1', NO_EXTRAS],
  ['https://api.pelto.test/?', NO_EXTRAS],
  ['https://api.pelto.test/#', NO_EXTRAS],
])('refuses the address "%s"', (address, reason) => {
  expect(() => readAppEnvironment({ ...settings, apiBaseUrl: address })).toThrow(
    `EXPO_PUBLIC_API_BASE_URL ${reason}`,
  )
  expect(() => readAppEnvironment({ ...settings, mediaWorkerBaseUrl: address })).toThrow(
    `EXPO_PUBLIC_MEDIA_WORKER_BASE_URL ${reason}`,
  )
})

// The blank key is trimmed before the check, so it counts as missing.
it.each([
  ['  ', 'EXPO_PUBLIC_CLERK_PUBLISHABLE_KEY is required.'],
  ['replace-with-local-publishable-key', 'EXPO_PUBLIC_CLERK_PUBLISHABLE_KEY is required.'],
  ['pk_test_key', 'Clerk key does not match the selected environment.'],
])('refuses the key "%s"', (clerkPublishableKey, message) => {
  expect(() => readAppEnvironment({ ...settings, clerkPublishableKey })).toThrow(message)
})
