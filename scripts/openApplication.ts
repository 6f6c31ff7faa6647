import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { installedEdict } from '../local-services/api/dictionary/edictShelf.ts'
import { startLocalServices, type LocalServicesOptions } from '../local-services/server.ts'
import { root } from './build.ts'
import { findChromium } from './chromium.ts'

// The address is part of the build, so a fixed port saves a build at every start.
export const port = Number(process.env.PORT ?? 8443)

/** Starts the services for a colleague, whose accounts outlast them. `command` is the one that was given. */
export async function startKeptServices(command: string, options: LocalServicesOptions) {
  return startLocalServices({
    port,
    file: join(root, '.local', 'services.db'),
    edictFile: installedEdict(),
    ...options,
  }).catch((error: Error) => giveUp(`${error.message}\nAnother port: PORT=8444 ${command}`))
}

export function onStop(stop: () => void): void {
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, stop)
}

/** Opens the application in a window as large as a phone, where there is a browser for it. */
export function openApplication({
  url,
  certificate,
}: Awaited<ReturnType<typeof startLocalServices>>) {
  console.log(`\nmivelo runs at ${url}\nCodes that it mails: ${url}/mailbox\nStop with Ctrl+C.`)
  const browser = findChromium()
  const screen = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
  if (!browser || !screen) return askToOpen()
  const window = spawn(
    browser,
    [
      `--app=${url}`,
      '--window-size=412,915',
      `--user-data-dir=${join(root, '.local', 'browser')}`,
      // Trusts the certificate that was made for these services, and no other.
      `--ignore-certificate-errors-spki-list=${certificate.spki}`,
      '--no-first-run',
    ],
    { stdio: 'ignore' },
  )
  window.on('error', askToOpen)
  window.on('exit', (code) => code && askToOpen())
}

function askToOpen(): void {
  console.log(
    'Open the address in a browser and accept its certificate, which was made on this machine.',
  )
}

export function giveUp(why: string): never {
  console.error(why)
  process.exit(1)
}
