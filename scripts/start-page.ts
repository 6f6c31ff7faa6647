import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'

const LIMIT_MB = 1.9

/** What the sync engine's worker loads for the storage that the application chooses. */
const ENGINE_FILES = /^(worker|(IDBBatchAtomicVFS|FacadeVFS|wa-sqlite-async)-[^.]+)\.(js|wasm)$/

/**
 * Prepares what a newcomer waits for, on a line that may be slow: packs it as small as it gets, and
 * has the page fetch the engine while the script is being evaluated, which asks for it only then.
 */
export async function prepareStartPage(folder: string): Promise<void> {
  const file = join(folder, 'index.html')
  const page = await readFile(file, 'utf8')
  const entry = /<script src="([^"]+\/entry-[^"]+)"/.exec(page)?.[1]
  if (!entry) throw new Error('The start page loads no script.')
  const engine = await engineFiles(folder)
  // When the script has come, and before it runs. A browser that knows the application has the engine.
  const fetchEngine = `if (firstVisit) for (const href of ${JSON.stringify(engine).replaceAll('"', "'")}) document.head.append(Object.assign(document.createElement('link'), { rel: 'prefetch', href }))`
  await writeFile(
    file,
    page.replace(
      '</head>',
      `<link rel="preload" as="script" href="${entry}" onload="${fetchEngine}"></head>`,
    ),
  )
  await Promise.all([...linkedFiles(page), ...engine].map((path) => pack(join(folder, path))))
}

/** A learner on a slow line waits for every byte that comes before the first screen. */
export async function checkStartPage(folder: string): Promise<void> {
  const page = await readFile(join(folder, 'index.html'), 'utf8')
  const files = [...linkedFiles(page), ...(await engineFiles(folder))]
  const sizes = await Promise.all(
    files.map(async (path) => (await readFile(join(folder, `${path}.br`))).length),
  )
  const total = sizes.reduce((sum, size) => sum + size, 0) / 1024 / 1024
  if (total >= LIMIT_MB) {
    throw new Error(
      `${total.toFixed(2)} MB come before the first screen; ${LIMIT_MB} MB is the limit.`,
    )
  }
}

const linkedFiles = (page: string) => [
  ...new Set([...page.matchAll(/(?:src|href)="(\/_expo\/[^"]+)"/g)].map((match) => match[1]!)),
]

async function engineFiles(folder: string): Promise<string[]> {
  const names = await readdir(join(folder, '@powersync'), { recursive: true })
  return names
    .filter((name) => ENGINE_FILES.test(name.replace(/^assets[\\/]/, '')))
    .map((name) => `/@powersync/${name.replaceAll('\\', '/')}`)
}

/** The services send this file in the place of the other one. */
async function pack(path: string): Promise<void> {
  const params = { [constants.BROTLI_PARAM_LGWIN]: constants.BROTLI_MAX_WINDOW_BITS }
  const packed = await promisify(brotliCompress)(await readFile(path), { params })
  await writeFile(`${path}.br`, packed)
}
