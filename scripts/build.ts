import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { appendFile, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { LOCAL_HOST } from '../local-services/certificate.ts'
import { surviveFailedWrites } from './engineStorage.ts'
import { prepareStartPage } from './start-page.ts'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** What a build bakes into the application. Each name gets the bundler's prefix for public settings. */
export type BuildSettings = Readonly<Record<string, string>>

export type Build = {
  name: string
  platform: 'web' | 'android'
  settings: BuildSettings
}

const SOURCES = [
  'src',
  'assets',
  'public/index.html',
  'public/licenses.txt',
  'app.json',
  'app.config.js',
  'babel.config.cjs',
  'metro.config.cjs',
  'package-lock.json',
  'scripts/browser',
  'scripts/build.ts',
  'scripts/engineStorage.ts',
  'scripts/phone/expoVideo.ts',
  'scripts/start-page.ts',
]

/** The settings of an application that talks to the local services on one port. */
export function localSettings(port: number, host = LOCAL_HOST): BuildSettings {
  const origin = `https://${host}:${port}`
  return {
    API_BASE_URL: origin,
    MEDIA_WORKER_BASE_URL: origin,
    CLERK_PUBLISHABLE_KEY: 'pk_live_Y2xlcmsucGVsdG8udGVzdCQ',
    SIGN_IN_SERVICE: origin,
    SUPPORT_SITE_URL: `${origin}/site`,
    COURSE_WEB_URL: `${origin}/course/`,
  }
}

/** The same settings as the bundler reads them. */
export const environmentOf = (settings: BuildSettings): Record<string, string> =>
  Object.fromEntries(Object.entries(settings).map(([key, value]) => [`EXPO_PUBLIC_${key}`, value]))

export const outputFolder = (name: string) => join(root, 'dist', name)

/** Exports the application into `dist/<name>`, unless nothing it is made of has changed since the last time. */
export async function build({ name, platform, settings }: Build): Promise<string> {
  const output = outputFolder(name)
  const stamp = join(root, 'dist', `${name}.built`)
  const fingerprint = await fingerprintOf({ platform, settings })
  if (existsSync(stamp) && (await readFile(stamp, 'utf8')) === fingerprint) return output

  console.log(`Building dist/${name}, which takes a minute or two…`)
  await rm(stamp, { force: true })
  await rm(output, { recursive: true, force: true })
  if (platform === 'web') await copyEngineWorkers()
  await run('expo', ['export', '--platform', platform, '--output-dir', output], {
    ...environmentOf(settings),
    NODE_ENV: 'production',
    CI: '1',
  })
  if (platform === 'web') {
    await keepCompiledCode(join(output, '_expo', 'static', 'js', 'web'))
    await prepareStartPage(output)
  }
  await writeFile(stamp, fingerprint)
  return output
}

/**
 * Chromium compiles most functions when they are first called, and forgets them when the page is left.
 * With this as a script's very first line it compiles all while loading, and keeps the result for the
 * next start. To other browsers it is a comment.
 */
async function keepCompiledCode(scripts: string): Promise<void> {
  for (const file of await readdir(scripts)) {
    if (!file.endsWith('.js')) continue
    const path = join(scripts, file)
    await writeFile(path, `//# allFunctionsCalledOnLoad\n${await readFile(path, 'utf8')}`)
  }
}

/**
 * The sync engine's workers are files of their own, fetched by address and not through the bundler.
 * What mends their storage is added to the copy.
 */
export async function copyEngineWorkers(): Promise<void> {
  const target = join(root, 'public', '@powersync')
  const stamp = join(target, 'version')
  const { version } = JSON.parse(
    await readFile(join(root, 'node_modules', '@powersync', 'web', 'package.json'), 'utf8'),
  ) as { version: string }
  const copied = `${version} ${surviveFailedWrites}`
  if (existsSync(stamp) && (await readFile(stamp, 'utf8')) === copied) return
  await run('powersync-web', ['copy-assets'])
  const storage = (await readdir(target)).find((name) => /^IDBBatchAtomicVFS-.*\.js$/.test(name))
  if (!storage) throw new Error('The sync engine has no storage for browsers.')
  await appendFile(
    join(target, 'worker.js'),
    `\nimport('./${storage}').then(${surviveFailedWrites})\n`,
  )
  await writeFile(stamp, copied)
}

async function fingerprintOf(of: unknown): Promise<string> {
  const hash = createHash('sha256').update(JSON.stringify(of))
  for (const source of SOURCES) await addTo(hash, join(root, source))
  return hash.digest('hex')
}

async function addTo(hash: ReturnType<typeof createHash>, path: string): Promise<void> {
  if (!existsSync(path)) return
  const entries = await readdir(path, { withFileTypes: true }).catch(() => null)
  if (entries === null) {
    hash.update(path).update(await readFile(path))
    return
  }
  for (const entry of [...entries].sort((a, b) => (a.name < b.name ? -1 : 1))) {
    if (!/\.test\.tsx?$/.test(entry.name)) await addTo(hash, join(path, entry.name))
  }
}

/** Runs a tool to its end. Its output is shown only when it fails. */
export function run(
  command: string,
  args: string[],
  env: Record<string, string> = {},
): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    const output: Buffer[] = []
    child.stdout.on('data', (chunk: Buffer) => output.push(chunk))
    child.stderr.on('data', (chunk: Buffer) => output.push(chunk))
    child.on('error', reject)
    child.on('close', (code) => {
      if (code === 0) return resolve()
      reject(new Error(`${command} ${args.join(' ')} failed\n${Buffer.concat(output).toString()}`))
    })
  })
}
