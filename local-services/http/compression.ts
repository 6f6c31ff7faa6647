import { readFile, stat } from 'node:fs/promises'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import { type Call, header } from './call.ts'

// The best quality takes seconds for a large file, which the first visitor would wait for.
const QUALITY = 5
/** For what is made for one answer. */
const FAST_QUALITY = 4
const KEPT_FILES = 200

const kept = new Map<string, { changedAt: number; body: Buffer }>()

/** Pictures, sounds and videos are compressed already. */
export const isCompressible = (type: string) =>
  /^text\/|^application\/(json|wasm)|^image\/svg|^font\/(ttf|otf)/.test(type)

/** A range counts the bytes of the plain file. */
export function acceptsCompressed(call: Call): boolean {
  const accepted = /(^|,)\s*br\s*(,|$|;\s*q=(1|0\.0*[1-9]))/
  return accepted.test(header(call, 'accept-encoding') ?? '') && !header(call, 'range')
}

/** The file in Brotli: as the build has packed it, or made once for each of its versions. */
export async function compressedFile(path: string): Promise<Buffer> {
  const changedAt = (await stat(path)).mtimeMs
  const known = kept.get(path)
  if (known?.changedAt === changedAt) return known.body
  const packed = await readFile(`${path}.br`).catch(() => undefined)
  if (packed) return packed
  const body = await compress(await readFile(path), QUALITY)
  if (kept.size >= KEPT_FILES) kept.clear()
  kept.set(path, { changedAt, body })
  return body
}

export const compressedText = (text: string) => compress(Buffer.from(text), FAST_QUALITY)

const compress = (bytes: Buffer, quality: number) =>
  promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } })
