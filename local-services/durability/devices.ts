import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { getPowerSyncExtensionFilename } from '@powersync/node/worker.js'
import { build } from 'vite'
import type { TestAccount } from '../control.ts'
import type { LocalServices } from '../server.ts'
import type { DeviceReport, DeviceSettings, DeviceState, DeviceTask } from './device.ts'
import type { Curriculum, StudyEdit } from './studying.ts'

const root = fileURLToPath(new URL('../..', import.meta.url))
const beside = (file: string) => join(import.meta.dirname, file)

export type DeviceProgram = { file: string; remove: () => void }

/** Puts the program of a device, a phone, into one file: started hundreds of times, it must start fast. */
export async function buildDevice(): Promise<DeviceProgram> {
  const cache = join(root, '.cache')
  mkdirSync(cache, { recursive: true })
  const outDir = mkdtempSync(join(cache, 'device-')) // others may be running the same tests
  await build({
    root,
    configFile: join(root, 'vitest.config.ts'),
    logLevel: 'error',
    resolve: {
      alias: [
        { find: /^@\/platform\/sql$/, replacement: join(root, 'src/platform/sql/index.ts') },
        { find: '@op-engineering/op-sqlite', replacement: beside('phoneSqlite.ts') },
        { find: 'expo/fetch', replacement: beside('phoneFetch.ts') },
      ],
    },
    build: { ssr: beside('device.ts'), outDir, copyPublicDir: false, target: 'node24' },
    ssr: { noExternal: true, external: ['better-sqlite3'] },
  })
  return {
    file: join(outDir, 'device.js'),
    remove: () => rmSync(outDir, { recursive: true, force: true }),
  }
}

const engine = fileURLToPath(import.meta.resolve('@powersync/node'))
const sqliteExtension = join(dirname(engine), getPowerSyncExtensionFilename())

export type Device = ReturnType<typeof createDevice>

/** A device with storage of its own. Its process can be started and killed again and again. */
export function createDevice(
  program: DeviceProgram,
  services: LocalServices,
  account: TestAccount & { curriculum?: Curriculum },
) {
  const folder = mkdtempSync(join(tmpdir(), 'pelto-device-'))
  const certificate = join(folder, 'services.pem')
  writeFileSync(certificate, services.certificate.cert)
  const { userId, sessionId, curriculum } = account
  const accepted: string[] = []
  const studied: { edit: StudyEdit; isKept: boolean }[] = []
  let runs = 0

  return {
    /** Titles of which the device has said that they can't be lost. */
    accepted,
    /**
     * The study edits that the device has begun, in order. `isKept`: it has said that this one
     * can't be lost.
     */
    studied,

    start(task: DeviceTask) {
      runs += 1
      const settings: DeviceSettings = {
        userId,
        sessionId,
        accessToken: services.control.accessToken(account),
        run: runs,
        task,
        curriculum,
      }
      const child = spawn(process.execPath, [program.file], {
        stdio: ['pipe', 'pipe', 'pipe'],
        env: {
          ...process.env,
          NODE_ENV: 'production',
          DEVICE: JSON.stringify(settings),
          NODE_EXTRA_CA_CERTS: certificate,
          PELTO_DATA_DIRECTORY: folder,
          PELTO_SQLITE_EXTENSION: sqliteExtension,
          EXPO_PUBLIC_API_BASE_URL: services.url,
        },
      })
      const exited = once(child, 'close')
      const ready = Promise.withResolvers<void>()
      const progress = () => (curriculum ? studied.length : accepted.length)
      const before = progress()
      let state: DeviceState | undefined
      let complaints = ''
      child.stderr.on('data', (text) => (complaints = `${complaints}${text}`.slice(-4000)))
      createInterface({ input: child.stdout }).on('line', (line) => {
        const report = JSON.parse(line) as DeviceReport
        if ('ready' in report) ready.resolve()
        else if ('accepted' in report) accepted.push(report.accepted)
        else if ('begun' in report) studied.push({ edit: report.begun, isKept: false })
        else if ('kept' in report) studied.at(-1)!.isKept = true
        else state = report.ended
      })
      const endedEarly = () =>
        new Error(`The device ended early, with ${child.exitCode}.\n${complaints}`)
      void exited.then(() => ready.reject(endedEarly()))
      ready.promise.catch(() => {}) // it may be killed before anybody waits for it
      return {
        ready: ready.promise,
        /** Waits until this run has accepted so many books or, if it studies, begun so many edits. */
        async accepts(count: number) {
          while (progress() - before < count) {
            if (child.exitCode !== null) throw endedEarly()
            await delay(1)
          }
        },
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
