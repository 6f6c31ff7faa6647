// `npm test`: everything that must hold before a change lands.
import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { join, relative } from 'node:path'
import type { JsonTestResults } from 'vitest/node'
import { build, localSettings, root, run } from './build.ts'
import { findChromium } from './chromium.ts'
import { buildSql } from './phone/buildSql.ts'
import { checkStartPage } from './start-page.ts'

const TEST_PORT = 8543
const MOST_REPEATED_FILES = 2

type Step = { name: string; work: () => Promise<void> }

const checks: Step[] = [
  { name: 'types: tests and tools', work: () => run('tsc', ['-p', 'tsconfig.json']) },
  { name: 'types: browser', work: () => run('tsc', ['-p', 'tsconfig.web.json']) },
  { name: 'types: phone', work: () => run('tsc', ['-p', 'tsconfig.phone.json']) },
  { name: 'lint', work: () => run('oxlint', ['--deny-warnings']) },
  { name: 'texts', work: () => run('node', ['scripts/check-texts.ts']) },
  { name: 'layers', work: () => run('node', ['scripts/check-layers.ts']) },
  { name: 'reach', work: () => run('node', ['scripts/check-reach.ts']) },
]

const format: Step = {
  name: 'format (npm run format mends it)',
  work: () => run('prettier', ['--check', '.']),
}

const builds: Step[] = [
  {
    name: 'build for the browser',
    work: async () =>
      checkStartPage(await build({ name: 'web', platform: 'web', settings: localSettings(8443) })),
  },
  {
    name: 'build for phones',
    work: async () => {
      // As it is released, with the hosted service's own sign-in kit.
      const { SIGN_IN_SERVICE: _, ...settings } = localSettings(8443)
      await build({ name: 'android', platform: 'android', settings })
    },
  },
  {
    name: 'build for browser tests',
    work: async () =>
      void (await build({
        name: 'test',
        platform: 'web',
        settings: { ...localSettings(TEST_PORT), GALLERY: '1' },
      })),
  },
  {
    name: "build for browser tests of the phone's player",
    work: async () =>
      void (await build({
        name: 'phone',
        platform: 'web',
        settings: { ...localSettings(TEST_PORT), PHONE_PLAYER: '1' },
      })),
  },
]

const started = Date.now()
installBrowser()
await together(checks)
const formatted = together([format]) // takes three times as long as the others, but only one core
for (const one of builds) await together([one]) // a bundler takes all cores by itself
await formatted
const phoneSuite = (await buildSql()) ? ['vitest.phone.config.ts'] : []
if (phoneSuite.length === 0) {
  console.log("Passed over: the phone's database code, which needs Linux and a C++ compiler.")
}
const flaky = [
  'vitest.config.ts',
  ...phoneSuite,
  'vitest.e2e.config.ts',
  'vitest.player.config.ts',
].flatMap(runTests)
for (const file of flaky) console.warn(`Flaky: ${file} passed only in a second run. See above.`)
console.log(`All is well, after ${seconds(started)}.`)

async function together(steps: Step[]): Promise<void> {
  const results = await Promise.allSettled(steps.map(step))
  const failed = steps.filter((_, index) => results[index]!.status === 'rejected')
  if (failed.length === 0) return
  const names = failed.map(({ name }) => name).join(', ')
  console.error(`Failed: ${names}. What comes after that has not been run.`)
  process.exit(1)
}

async function step({ name, work }: Step): Promise<void> {
  const from = Date.now()
  try {
    await work()
    console.log(`✓ ${name} (${seconds(from)})`)
  } catch (error) {
    console.error(`✗ ${name}\n${error instanceof Error ? error.message : String(error)}`)
    throw error
  }
}

/** Runs Vitest with its own output, and tells whether all passed. */
function vitest(args: string[]): boolean {
  return spawnSync('vitest', ['run', ...args], { stdio: 'inherit' }).status === 0
}

/**
 * The tests use real databases, servers and video, in real time. So a file or two that have failed
 * get one more run, from their start. Those are returned: each is a race that wants finding.
 */
function runTests(configFile: string): string[] {
  const config = ['--config', configFile]
  const report = join(root, '.cache', 'test-report.json')
  rmSync(report, { force: true })
  if (vitest([...config, '--reporter=default', '--reporter=json', `--outputFile=${report}`]))
    return []

  const { testResults } = JSON.parse(readFileSync(report, 'utf8')) as JsonTestResults
  const failed = testResults.flatMap(({ name, status }) =>
    status === 'failed' ? relative(root, name) : [],
  )
  const mayRepeat = failed.length > 0 && failed.length <= MOST_REPEATED_FILES
  if (!mayRepeat || !vitest([...config, ...failed])) process.exit(1)
  return failed
}

/** The browser tests need a Chromium, and fonts without which Japanese is drawn as boxes. */
function installBrowser(): void {
  const fonts = spawnSync('fc-list', [':lang=ja', 'family'], { encoding: 'utf8' })
  const japanese = process.platform !== 'linux' || (fonts.stdout ?? '').trim() !== ''
  if (findChromium() && japanese) return
  const mayInstall = process.platform === 'linux' && process.getuid?.() === 0
  if (mayInstall && spawnSync('apt-get', ['--version']).status === 0) {
    console.log('Installing Chromium and Japanese fonts…')
    const install = 'apt-get update -qq && apt-get install -y -qq chromium fonts-noto-cjk'
    const { status, stderr } = spawnSync('sh', ['-c', install], {
      encoding: 'utf8',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
    if (status === 0) return
    console.error(stderr)
  }
  console.error(
    'The browser tests need Chromium (or Chrome) and a Japanese font: install both, then try again.',
  )
  process.exit(1)
}

function seconds(since: number): string {
  return `${((Date.now() - since) / 1000).toFixed(1)} s`
}
