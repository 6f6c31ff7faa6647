import { createHash } from 'node:crypto'
import * as fs from 'node:fs'
import { readFile, rename, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { dataDirectory } from '../dataDirectory.node'
import type { FilePath, Files } from './contract'
import { fetchBody } from './fetchBody'

let simulatedFreeBytes: number | undefined

export const files: Files = {
  ready: async () => {},
  info(path) {
    const stats = fs.statSync(locationOf(path), { throwIfNoEntry: false })
    if (!stats?.isFile()) return undefined
    return { path, name: basename(path), size: stats.size, modifiedAt: Math.floor(stats.mtimeMs) }
  },
  names(directory) {
    const location = locationOf(directory)
    return fs.existsSync(location) ? fs.readdirSync(location) : []
  },
  list: (directory) =>
    files.names(directory).flatMap((name) => files.info(`${directory}/${name}`) ?? []),
  uri: (path) => pathToFileURL(locationOf(path)).href,
  readText: (path) => readFile(locationOf(path), 'utf8'),
  writeText: async (path, text) => writeFile(writable(path), text),
  writeBytes: async (path, bytes) => writeFile(writable(path), bytes),
  readTextSync: (path) => fs.readFileSync(locationOf(path), 'utf8'),
  writeTextSync: (path, text) => fs.writeFileSync(writable(path), text),
  async sha256(path) {
    const bytes = await readFile(locationOf(path))
    return createHash('sha256').update(bytes).digest('hex')
  },
  move: async (from, to) => rename(locationOf(from), writable(to)),
  remove: (path) => fs.rmSync(locationOf(path), { force: true }),
  freeBytes() {
    const { bavail, bsize } = fs.statfsSync(dataDirectory())
    return simulatedFreeBytes ?? bavail * bsize
  },
  async download(url, to, options) {
    const { status, chunks } = await fetchBody(url, options)
    await writeFile(writable(to), chunks)
    return { status }
  },
}

/** Where a file really is, for tests that tamper with it. */
export const locationOf = (path: FilePath): string => join(dataDirectory(), path)

/** Without a number, the disk's real free space counts again. */
export function simulateFreeBytes(bytes?: number): void {
  simulatedFreeBytes = bytes
}

export function removeAllFiles(): void {
  for (const root of ['documents/', 'cache/'] as const)
    fs.rmSync(locationOf(root), { recursive: true, force: true })
}

function writable(path: FilePath): string {
  const location = locationOf(path)
  fs.mkdirSync(dirname(location), { recursive: true })
  return location
}
