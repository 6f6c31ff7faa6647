// Runs one of the TypeScript scripts beside this file, on any Node.js from version 20:
// installs what the lock file names if that hasn't been done, then hands over to the Node.js in node_modules.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const modules = join(root, 'node_modules')
const stamp = join(modules, '.installed')
const [script, ...args] = process.argv.slice(2)
const windows = process.platform === 'win32'

const lock = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex')
if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== lock) {
  console.log('Installing packages…')
  const verb = existsSync(modules) ? 'install' : 'ci'
  run('npm', [verb, '--no-audit', '--no-fund', '--loglevel=error'], { shell: windows })
  const installed = createHash('sha256').update(readFileSync(join(root, 'package-lock.json')))
  writeFileSync(stamp, installed.digest('hex'))
}

const node = join(modules, 'node', 'bin', windows ? 'node.exe' : 'node')
run(node, ['--disable-warning=ExperimentalWarning', join(root, 'scripts', `${script}.ts`), ...args])

function run(command, parameters, options = {}) {
  const result = spawnSync(command, parameters, {
    cwd: root,
    stdio: 'inherit',
    env: {
      ...process.env,
      PATH: [join(modules, '.bin'), process.env.PATH].join(delimiter),
      EXPO_OFFLINE: '1',
      EXPO_NO_TELEMETRY: '1',
    },
    ...options,
  })
  if (result.error) throw result.error
  if (result.status !== 0) process.exit(result.status ?? 1)
}
