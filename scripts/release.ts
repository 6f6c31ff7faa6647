// `npm run build`: builds the application for browsers and for the services that the environment names.
import { build } from './build.ts'
import { giveUp } from './openApplication.ts'
import { readReleaseSettings } from './releaseSettings.ts'

const { settings, faults } = readReleaseSettings(process.env)
if (faults.length > 0) giveUp(`${faults.join('\n')}\nREADME.md lists what a build needs.`)
// The application reads them more strictly, and would end at each start.
await import('../src/config/appEnvironment.ts').catch((error: Error) => giveUp(error.message))

const folder = await build({ name: 'release', platform: 'web', settings }).catch((error: Error) =>
  giveUp(error.message),
)
console.log(`The application lies in ${folder}. docs/serve-for-browsers.md tells how to serve it.`)
