import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import type { TestAccount } from '../control.ts'
import type { LocalServices } from '../server.ts'
import type { DeviceReport, DeviceSettings, DeviceState, DeviceTask } from './device.ts'

const root = fileURLToPath(new URL('../..', import.meta.url))
const outDir = join(root, '.cache', 'durability')

/** Puts the program of a device into one file: started hundreds of times, it must start fast. */
export async function buildDevice(): Promise<void> {
  await build({
    root,
    configFile: join(root, 'vitest.config.ts'),
    logLevel: 'error',
    build: {
      ssr: fileURLToPath(new URL('./device.ts', import.meta.url)),
      outDir,
      emptyOutDir: true,
      copyPublicDir: false,
      target: 'node24',
    },
    ssr: { noExternal: true, external: ['@powersync/node'] },
  })
}

export type Device = ReturnType<typeof createDevice>

/** A device with storage of its own. Its process can be started and killed again and again. */
export function createDevice(services: LocalServices, account: TestAccount) {
  const folder = mkdtempSync(join(tmpdir(), 'pelto-device-'))
  const certificate = join(folder, 'services.pem')
  writeFileSync(certificate, services.certificate.cert)
  const { userId, sessionId } = account
  const accepted: string[] = []
  let runs = 0

  return {
    /** Titles of which the device has said that they can't be lost. */
    accepted,

    start(task: DeviceTask) {
      runs += 1
      const settings: DeviceSettings = {
        userId,
        sessionId,
        accessToken: services.control.accessToken(account),
        run: runs,
        task,
      }
      const program = [
        '--import',
        join(import.meta.dirname, 'noHttpClient.mjs'),
        join(outDir, 'device.js'),
      ]
      const child = spawn(process.execPath, program, {
        stdio: ['pipe', 'pipe', 'pipe'],
        env: {
          ...process.env,
          NODE_ENV: 'production',
          NODE_COMPILE_CACHE: join(outDir, 'compiled'),
          DEVICE: JSON.stringify(settings),
          NODE_EXTRA_CA_CERTS: certificate,
          PELTO_DATA_DIRECTORY: folder,
          PELTO_READER_COUNT: '1',
          EXPO_PUBLIC_API_BASE_URL: services.url,
        },
      })
      const exited = once(child, 'close')
      const ready = Promise.withResolvers<void>()
      const before = accepted.length
      let state: DeviceState | undefined
      let complaints = ''
      child.stderr.on('data', (text) => (complaints = `${complaints}${text}`.slice(-4000)))
      createInterface({ input: child.stdout }).on('line', (line) => {
        const report = JSON.parse(line) as DeviceReport
        if ('ready' in report) ready.resolve()
        else if ('accepted' in report) accepted.push(report.accepted)
        else state = report.ended
      })
      const endedEarly = () =>
        new Error(`The device ended early, with ${child.exitCode}.\n${complaints}`)
      void exited.then(() => ready.reject(endedEarly()))
      ready.promise.catch(() => {}) // it may be killed before anybody waits for it
      return {
        ready: ready.promise,
        /** How many books this run has accepted so far. */
        accepted: () => accepted.length - before,
        async kill() {
          child.kill('SIGKILL')
          await exited
        },
        /** What the device holds when it has done its task. */
        async end(): Promise<DeviceState> {
          await exited
          if (!state) throw endedEarly()
          return state
        },
      }
    },

    remove: () => rmSync(folder, { recursive: true, force: true }),
  }
}
