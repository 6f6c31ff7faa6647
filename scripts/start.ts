// `npm start`: builds the application for the browser, starts the services it talks to, and opens it.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { installedEdict } from '../local-services/api/dictionary/edictShelf.ts'
import { startLocalServices } from '../local-services/server.ts'
import { build, localSettings, outputFolder, root } from './build.ts'
import { findChromium } from './chromium.ts'

// The address is part of the build, so a fixed port saves a build at every start.
const port = Number(process.env.PORT ?? 8443)

// The services come first: what still runs on this port must not lose its files to a new build.
const services = await startLocalServices({
  port,
  file: join(root, '.local', 'services.db'),
  staticFolder: outputFolder('web'),
  edictFile: installedEdict(),
}).catch((error: Error) => giveUp(`${error.message}\nAnother port: PORT=8444 npm start`))
await build({ name: 'web', platform: 'web', settings: localSettings(port) }).catch((error: Error) =>
  giveUp(error.message),
)
console.log(
  `\nmivelo runs at ${services.url}\nCodes that it mails: ${services.url}/mailbox\nStop with Ctrl+C.`,
)

const browser = findChromium()
const screen = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
if (browser && screen) {
  const window = spawn(
    browser,
    [
      `--app=${services.url}`,
      '--window-size=412,915',
      `--user-data-dir=${join(root, '.local', 'browser')}`,
      // Trusts the certificate that was made for these services, and no other.
      `--ignore-certificate-errors-spki-list=${services.certificate.spki}`,
      '--no-first-run',
    ],
    { stdio: 'ignore' },
  )
  window.on('error', askToOpen)
  window.on('exit', (code) => code && askToOpen())
} else {
  askToOpen()
}

function askToOpen(): void {
  console.log(
    'Open the address in a browser and accept its certificate, which was made on this machine.',
  )
}

function giveUp(why: string): never {
  console.error(why)
  process.exit(1)
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void services.close().then(() => process.exit(0)))
}
