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
console.log(`
The application lies in ${folder}. Whatever serves it
- sends index.html for each address that names no file;
- sends FILE.br in the place of FILE, where there is one, to browsers that accept "br", with
  "Content-Encoding: br" and the type of FILE;
- has index.html and @powersync/worker.js asked for anew each time ("Cache-Control: no-cache").
  The other files may be kept: their names change with them. Leave those of the last build there for
  a while, since pages that are open still ask for them.
README.md names the headers for security.`)
