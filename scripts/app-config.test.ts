import { createRequire } from 'node:module'
import type * as ExpoConfig from 'expo/config'
import type * as ExpoPlugins from 'expo/config-plugins'
import { afterEach, expect, it, vi } from 'vitest'
import { otaPolicy } from '@/updates/startup/otaPolicy'
import { root } from './build.ts'

const require = createRequire(import.meta.url)
const { getConfig } = require('expo/config') as typeof ExpoConfig
const { Updates } = require('expo/config-plugins') as typeof ExpoPlugins
const config = () => getConfig(root, { skipPlugins: true, isPublicConfig: true }).exp

afterEach(() => void vi.unstubAllEnvs())

it('builds updates over the air in only together with the check of their signature', () => {
  const updates = () => getConfig(root, { skipPlugins: true }).exp.updates
  expect(updates()).toEqual({ enabled: false })
  vi.stubEnv('UPDATES_URL', 'https://updates.example')
  expect(updates).toThrow('UPDATES_CERTIFICATE')
  vi.stubEnv('UPDATES_CERTIFICATE', 'updates.pem')
  expect(updates()).toMatchObject({ enabled: true, codeSigningCertificate: 'updates.pem' })
})

it.each(['android', 'ios'] as const)('publishes an update for one build on %s', async (system) => {
  const runtimeOf = (build: string) => {
    vi.stubEnv('BUILD_NUMBER', build)
    return Updates.getRuntimeVersionAsync(root, config(), system)
  }
  const [runtime, nextRuntime] = [await runtimeOf('57'), await runtimeOf('58')]
  vi.stubEnv('UPDATES_RELEASE', '12')
  vi.stubEnv('UPDATES_MINIMUM', '9')
  const manifest = { runtimeVersion: runtime, extra: { expoClient: config() } }
  expect(otaPolicy(manifest, runtime!)).toEqual({ release: 12, minimum: 9 })
  expect(otaPolicy(manifest, nextRuntime!), 'a later build').toBeUndefined()
})

it.each([
  { release: '0' },
  { release: '1.5' },
  { release: '3', minimum: '4' },
  { release: '3', minimum: '-1' },
  { minimum: '1' },
])('refuses to publish $release with the minimum $minimum', ({ release, minimum }) => {
  vi.stubEnv('UPDATES_RELEASE', release)
  vi.stubEnv('UPDATES_MINIMUM', minimum)
  expect(config).toThrow('UPDATES_RELEASE')
})
