import { statSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { PackagedFiles } from './contract'

export const packagedFiles: PackagedFiles = {
  available: true,
  // Here an imported asset is its path below the project's folder.
  localUri: async (asset) => pathToFileURL(join(process.cwd(), String(asset))).href,
  async size(uri) {
    const stats = statSync(fileURLToPath(uri), { throwIfNoEntry: false })
    return stats?.isFile() ? stats.size : undefined
  },
  readBase64: async (uri, { offset, length }) =>
    (await readFile(fileURLToPath(uri))).toString('base64', offset, offset + length),
}
