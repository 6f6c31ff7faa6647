import { defineConfig, mergeConfig } from 'vitest/config'
import base from './vitest.e2e.config.ts'

// The phone's own player, in a browser build that has it in place of the browser's.
const config = mergeConfig(base, defineConfig({ test: { env: { PELTO_BUILD: 'phone' } } }))
config.test.include = ['e2e/phone/*.test.ts']
export default config
