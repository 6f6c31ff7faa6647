import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

const LIMIT = 1.5 * 1024 * 1024

/** A learner on a slow line waits for every byte that the start page's scripts weigh. */
export async function checkStartPage(folder: string): Promise<void> {
  const page = await readFile(join(folder, 'index.html'), 'utf8')
  const scripts = [...page.matchAll(/<script[^>]+src="([^"]+)"/g)].map((match) => match[1]!)
  if (scripts.length === 0) throw new Error('The start page loads no script at all.')
  const sizes = await Promise.all(
    scripts.map(async (script) => gzipSync(await readFile(join(folder, script))).length),
  )
  const total = sizes.reduce((sum, size) => sum + size, 0)
  if (total >= LIMIT) {
    throw new Error(
      `The start page loads ${(total / 1024 / 1024).toFixed(2)} MB of compressed script; 1.5 MB is the limit.`,
    )
  }
}
