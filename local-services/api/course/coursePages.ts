import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { themeColor } from '../../../src/ui/theme/themeValue.ts'
import { sha256 } from '../../http/call.ts'

export type CoursePages = { buildId: string; lesson: string; textFeed: string }

const ROOT = join(import.meta.dirname, '../../..')
const SOURCES = join(ROOT, 'local-services/lesson-page')

/** What the pages load from `assets/`. They share fox and typeface with the application. */
export const PAGE_ASSETS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'inter-500.woff2': 'assets/fonts/Inter_500Medium.woff2',
    'inter-700.woff2': 'assets/fonts/Inter_700Bold.woff2',
    'fox-attentive.png': 'assets/recall/charge/fox-attentive.png',
    'fox-happy.png': 'assets/recall/charge/fox-happy.png',
    'fox-cheering.png': 'assets/recall/completion-fox.png',
    'fox-exit.webp': 'assets/mascot/exit-confirmation/fox-poster.webp',
  }).map(([name, path]) => [name, join(ROOT, path)]),
)

const WEB_VIEWS = ['chrome92', 'safari16.4']
/** Of Android 7, as it came. */
const OLDEST_WEB_VIEW = ['chrome51']

let pages: Promise<CoursePages> | undefined

/** Each page is one document, bundled when it is first asked for. That is quick. */
export const loadCoursePages = (): Promise<CoursePages> => (pages ??= buildPages())

async function buildPages(): Promise<CoursePages> {
  const styles = ['page.css', 'cards.css']
    .map((name) => readFileSync(join(SOURCES, 'styles', name), 'utf8'))
    .join('')
  const lesson = documentOf(styles, [
    await bundle('start.ts', OLDEST_WEB_VIEW),
    await bundle('lesson.tsx'),
  ])
  const textFeed = documentOf(lightColors(styles) + styles, [await bundle('textFeed.tsx')])
  const assets = [...PAGE_ASSETS.values()].map((path) => readFileSync(path))
  return { buildId: sha256(Buffer.concat([Buffer.from(lesson), ...assets])), lesson, textFeed }
}

async function bundle(entry: string, target = WEB_VIEWS): Promise<string> {
  const { build } = await import('rolldown')
  const { output } = await build({
    input: join(SOURCES, entry),
    tsconfig: join(ROOT, 'tsconfig.json'),
    resolve: { alias: { react: 'preact/compat', 'react-dom': 'preact/compat' } },
    transform: { target },
    output: { format: 'iife', minify: true },
    write: false,
  })
  return output[0].code
}

/** The text feed is sent no colours. */
function lightColors(styles: string): string {
  const names = new Set(styles.match(/(?<=var\(--)[\w-]+/g))
  const colors = [...names].map((name) => [name, themeColor(name, 'light')])
  return `html{${colors.map(([name, color]) => (color ? `--${name}:${color};` : '')).join('')}}`
}

const documentOf = (styles: string, scripts: readonly string[]) => `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Lesson</title>
<link rel="preload" as="font" href="assets/inter-500.woff2" crossorigin>
<link rel="preload" as="font" href="assets/inter-700.woff2" crossorigin>
<style>${styles}</style>
</head>
<body><div id="page"></div>${scripts.map(scriptElement).join('')}</body>
</html>`

const scriptElement = (script: string) =>
  `<script>${script.replaceAll('</script', '<\\/script')}</script>`
