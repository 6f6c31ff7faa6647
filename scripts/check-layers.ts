// Imports go one way through the folders of `src`. Cycles between files are the linter's business.
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const LAYERS = [
  ['platform', 'config'],
  ['i18n'],
  ['lib'],
  ['ui'],
  ['learning', 'dictionary', 'media', 'playback', 'course', 'account'],
  [
    'shell',
    'feed',
    'vocabulary',
    'profile',
    'onboarding',
    'settings',
    'updates',
    'assistant',
    'immersion',
  ],
  ['routes'],
]
const heights = new Map(
  LAYERS.flatMap((folders, height) => folders.map((folder) => [folder, height])),
)
const src = fileURLToPath(new URL('../src', import.meta.url))

const wrong: string[] = []
for (const file of await readdir(src, { recursive: true })) {
  const folder = file.split(/[\\/]/)[0]!
  if (!/\.tsx?$/.test(file) || /\.test\.tsx?$/.test(file)) continue
  const height = heights.get(folder)
  if (height === undefined) {
    wrong.push(`${file}: src/${folder} belongs to no layer`)
    continue
  }
  const text = await readFile(join(src, file), 'utf8')
  for (const [statement, path] of text.matchAll(
    /^(?:import|export)\b[^;'"]*?from '@\/([\w-]+)[^']*'/gm,
  )) {
    if (/^(?:import|export) type\b/.test(statement)) continue
    if ((heights.get(path!) ?? 0) > height) wrong.push(`${file}: ${folder} must not import ${path}`)
  }
}
if (wrong.length > 0) {
  console.error(wrong.join('\n'))
  process.exit(1)
}
