// Imports go one way through the layers of `src`, and never in a circle between its rooms.
// Cycles between single files are the linter's business.
import { readdir, readFile } from 'node:fs/promises'
import { join, posix } from 'node:path'

/** The rooms of `lib`, each standing on those before it. */
const LIB = [
  'telemetry',
  'errors',
  'state',
  'http',
  'work',
  'query',
  'ids',
  'startup',
  'sync',
  'replica',
  'device',
  'commands',
  'account-sync',
  'app-api',
  'settings',
  'actions',
  'connectivity',
  'reporting',
  'session',
]

/**
 * From the bottom up. `x/*` stands for each room of the folder that isn't named by itself, and a
 * folder's own name for the files that lie directly in it.
 */
const LAYERS = [
  ['platform', 'config'],
  ['i18n'],
  ['lib'],
  ...LIB.map((room) => [`lib/${room}`]),
  ['ui'],
  ['account', 'dictionary/*', 'learning/*', 'media/*', 'playback/*', 'course/*'],
  [
    'dictionary/detail',
    'playback/lookup',
    'playback/editor',
    'course/player',
    'course/path',
    'course/kana',
    'feed/*',
    'vocabulary',
    'profile',
    'onboarding',
    'settings',
    'updates',
    'assistant',
    'immersion',
    'shell',
  ],
  ['routes'],
]

/** Who may open a window of the system: React Native's `Modal`. Everything else lies in the kit's portal. */
const WINDOWS = [
  'ui/PageWindow.tsx',
  'ui/PanelWindow.tsx',
  'course/path/stages/CourseSelectionWindow.tsx',
  'playback/editor/SaveOverlay.tsx',
  'settings/storage/CacheStorage.tsx',
]
const WINDOW_IMPORTS =
  /^import (\{[^}]*\bModal\b[^}]*\} from 'react-native'|.* from '@\/ui\/(PageWindow|PanelWindow|ModalPanel)')/gm
/** Opens pages of the system over the application. */
const SYSTEM_PAGES = 'platform/in-app-browser'

const heights = new Map(LAYERS.flatMap((rooms, height) => rooms.map((room) => [room, height])))
const divided = new Set([...heights.keys()].flatMap((room) => /^(.*)\//.exec(room)?.[1] ?? []))

/** What is wrong with the imports of these files, given by their paths below `src`. */
export function layerProblems(sources: ReadonlyMap<string, string>): string[] {
  const problems: string[] = []
  const needs = new Map<string, Map<string, string>>()
  for (const [file, code] of sources) {
    const from = roomOf(file)
    if (!from) {
      problems.push(`${file} belongs to no room`)
      continue
    }
    for (const path of importsOf(file, code)) {
      const to = roomOf(path)
      if (!to || to.name === from.name) continue
      if (to.height > from.height) problems.push(`${file}: ${from.name} must not import ${to.name}`)
      // A gallery page may show a piece among those that use it.
      else if (!file.endsWith('.states.tsx'))
        needs.set(from.name, (needs.get(from.name) ?? new Map()).set(to.name, file))
    }
  }
  return [...problems, ...circlesOf(needs)]
}

function roomOf(path: string): { name: string; height: number } | undefined {
  const [folder = '', room, ...rest] = path.split('/')
  const name = divided.has(folder) && rest.length > 0 ? `${folder}/${room}` : folder
  const height = heights.get(name) ?? (name === folder ? undefined : heights.get(`${folder}/*`))
  return height === undefined ? undefined : { name, height }
}

/** Types leave no trace at run time, so they may point anywhere. */
function importsOf(file: string, code: string): string[] {
  const statements = /^(?:import|export)\b(?! type\b)(?:[^;'"=]*?from)? '([@.][^']*)'/gm
  return [...code.matchAll(statements)].flatMap(([, path]) => {
    if (path!.startsWith('@/')) return [path!.slice(2)]
    return path!.startsWith('.') ? [posix.join(posix.dirname(file), path!)] : []
  })
}

/**
 * An iPhone can't close a window while another lies over it: an invisible one stays, and takes every
 * touch. So no window may lead to another, nor to a page of the system.
 */
export function windowProblems(sources: ReadonlyMap<string, string>): string[] {
  const files = new Map(
    [...sources.keys()].map((file) => [file.replace(/(\/index)?\.tsx?$/, ''), file]),
  )
  const windowsOf = (file: string) => sources.get(file)!.match(WINDOW_IMPORTS) ?? []
  const problems: string[] = []
  for (const file of sources.keys()) {
    const windows = windowsOf(file)
    if (windows.some((line) => line.includes('react-native')) && !WINDOWS.includes(file))
      problems.push(`${file} must not open a window of its own`)
    if (windows.length === 0) continue
    if (windows.length > 1) problems.push(`${file} opens a window beside another`)
    const reached = new Set([file])
    for (const from of reached) {
      for (const path of importsOf(from, sources.get(from)!)) {
        const to = files.get(path)
        if (!to || reached.has(to)) continue
        reached.add(to)
        if (path === SYSTEM_PAGES || (!to.startsWith('ui/') && windowsOf(to).length > 0))
          problems.push(`${file} opens a window, from which ${path} must not open another`)
      }
    }
  }
  return problems
}

function circlesOf(needs: ReadonlyMap<string, ReadonlyMap<string, string>>): string[] {
  const circles: string[] = []
  const visited = new Set<string>()
  const visit = (room: string, trail: string[]) => {
    if (trail.includes(room)) {
      const circle = [...trail.slice(trail.indexOf(room)), room]
      const steps = circle.slice(1).map((to, at) => `${needs.get(circle[at]!)!.get(to)} → ${to}`)
      circles.push(`rooms in a circle: ${steps.join(', ')}`)
    } else if (!visited.has(room)) {
      visited.add(room)
      for (const next of needs.get(room)?.keys() ?? []) visit(next, [...trail, room])
    }
  }
  for (const room of needs.keys()) visit(room, [])
  return circles
}

if (import.meta.main) {
  const src = join(import.meta.dirname, '../src')
  const sources = new Map<string, string>()
  for (const file of await readdir(src, { recursive: true })) {
    if (/\.tsx?$/.test(file) && !/\.(test|fixture)\.tsx?$/.test(file))
      sources.set(file.replaceAll('\\', '/'), await readFile(join(src, file), 'utf8'))
  }
  const problems = [...layerProblems(sources), ...windowProblems(sources)]
  for (const problem of problems) console.error(problem)
  if (problems.length > 0) process.exitCode = 1
}
