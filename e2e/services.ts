import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { type LocalServices, startLocalServices } from '../local-services/server.ts'
import { root } from '../scripts/build.ts'

// The address is baked into the build, so both have to be told when another one is tried.
const publicPort = Number(process.env.PELTO_PORT ?? 8543)
export const staticFolder = join(root, 'dist', process.env.PELTO_BUILD ?? 'test')

if (!existsSync(staticFolder))
  throw new Error('Build the application first: npm run web -- test 8543')

/**
 * Each test file loads this anew, and so has services of its own: an empty database, and a clock and
 * planned faults that no other file feels. They listen on any free port, to which the browser is led.
 */
export const services: LocalServices = await startLocalServices({
  publicPort,
  staticFolder,
  controlOverHttp: true,
})
