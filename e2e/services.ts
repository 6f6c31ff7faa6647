import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { startLocalServices } from '../local-services/server.ts'
import { root } from '../scripts/build.ts'

// The address is baked into the build, so both have to be told when another one is tried.
const port = Number(process.env.PELTO_PORT ?? 8543)

/** One set of local services for all browser tests, with an empty database. */
export default async function startServices() {
  const staticFolder = join(root, 'dist', process.env.PELTO_BUILD ?? 'test')
  if (!existsSync(staticFolder))
    throw new Error('Build the application first: npm run web -- test 8543')
  const services = await startLocalServices({ port, staticFolder, controlOverHttp: true })
  process.env.PELTO_URL = services.url
  process.env.PELTO_SPKI = services.certificate.spki
  return () => services.close()
}
