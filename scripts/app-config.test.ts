import { createRequire } from 'node:module'
import type * as ExpoConfig from 'expo/config'
import { afterEach, expect, it, vi } from 'vitest'
import { root } from './build.ts'

const { getConfig } = createRequire(import.meta.url)('expo/config') as typeof ExpoConfig
const updates = () => getConfig(root, { skipPlugins: true }).exp.updates

afterEach(() => void vi.unstubAllEnvs())

it('builds updates over the air in only together with the check of their signature', () => {
  expect(updates()).toEqual({ enabled: false })
  vi.stubEnv('UPDATES_URL', 'https://updates.example')
  expect(updates).toThrow('UPDATES_CERTIFICATE')
  vi.stubEnv('UPDATES_CERTIFICATE', 'updates.pem')
  expect(updates()).toMatchObject({ enabled: true, codeSigningCertificate: 'updates.pem' })
})
