import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { root, run } from '../build.ts'

const library = join(root, 'node_modules/@op-engineering/op-sqlite')
const reactNative = join(root, 'node_modules/react-native')
const common = join(reactNative, 'ReactCommon')

const SOURCES = [
  ...['bridge', 'OPThreadPool', 'utils', 'DumbHostObject', 'SmartHostObject'].map((name) =>
    join(library, 'cpp', `${name}.cpp`),
  ),
  join(common, 'jsi/jsi/jsi.cpp'),
  join(import.meta.dirname, 'sql-addon.cc'),
]
const NODE_HEADERS = join(root, 'node_modules/node-api-headers/include')
/** The phones' compilers bring these along unasked. */
const HEADERS = ['stddef.h', 'cstdint', 'cstring', 'functional', 'memory', 'string']
const FLAGS: Record<string, string> = { fts5: '-DSQLITE_ENABLE_FTS5=1' }

/** The phone's SQLite as an add-on for this Node.js, built once. Undefined where it can't be built. */
export async function buildSql(): Promise<string | undefined> {
  const compiler = spawnSync('c++', ['--version'])
  if (process.platform !== 'linux' || compiler.status !== 0) return undefined
  const flags = sqliteFlags()
  const versions = [library, reactNative].map((folder) => join(folder, 'package.json'))
  const hash = createHash('sha256').update(flags.join())
  for (const file of [...versions, SOURCES.at(-1)!]) hash.update(readFileSync(file))
  const addon = join(root, '.cache', `phone-sql-${hash.digest('hex').slice(0, 16)}.node`)
  if (existsSync(addon)) return addon

  await mkdir(dirname(addon), { recursive: true })
  const folder = await mkdtemp(join(dirname(addon), 'phone-sql-'))
  const objectOf = (source: string) => join(folder, `${basename(source)}.o`)
  const includes = [join(library, 'cpp'), join(common, 'jsi'), join(common, 'callinvoker'), common]
  const script = [
    ...['-std=c++20', '-O1', '-fPIC', '-w'],
    ...HEADERS.flatMap((name) => ['-include', name]),
    ...[...includes, NODE_HEADERS].map((path) => `-I${path}`),
  ]
  const engine = join(library, 'cpp/sqlite3.c')
  await Promise.all([
    run('cc', ['-O1', '-fPIC', ...flags, '-c', engine, '-o', objectOf(engine)]),
    ...SOURCES.map((source) => run('c++', [...script, '-c', source, '-o', objectOf(source)])),
  ])
  const linked = join(folder, 'sql.node')
  await run('c++', ['-shared', '-o', linked, ...[engine, ...SOURCES].map(objectOf)])
  await rename(linked, addon)
  await rm(folder, { recursive: true })
  return addon
}

/** What `package.json` tells the library's build for phones. */
function sqliteFlags(): string[] {
  const settings = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')) as {
    'op-sqlite'?: Record<string, boolean>
  }
  return Object.entries(settings['op-sqlite'] ?? {}).flatMap(([name, isOn]) => {
    if (!isOn) return []
    const flag = FLAGS[name]
    if (!flag) throw new Error(`No flag is known here for op-sqlite's setting "${name}".`)
    return flag
  })
}
