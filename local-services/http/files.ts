import { createReadStream, type Stats, statSync } from 'node:fs'
import { extname, join, normalize, sep } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { type Call, type FileAnswer, header } from './call.ts'
import { acceptsCompressed, compressedFile, isCompressible } from './compression.ts'
import { notFound } from './errors.ts'

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.otf': 'font/otf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** The bundler names scripts `name-DIGEST.js`, and assets `name.DIGEST.png` or `name.DIGEST@2x.png`. */
const DIGEST_IN_NAME = /[.-][\da-f]{32}(@\dx)?\.\w+$/
/** The sync engine's files have a shorter one. Its worker loads four of them, one after the other. */
const ENGINE_DIGEST_IN_NAME = /@powersync[\\/].+-[\w-]{8}\.(js|wasm)$/

/** The application's own files. An address that names none belongs to a screen of the application. */
export function findStaticFile(folder: string, pathname: string): FileAnswer {
  const wanted = safePath(folder, pathname)
  const found = [wanted, wanted && join(wanted, 'index.html'), wanted && `${wanted}.html`].find(
    (path) => path && fileStats(path),
  )
  if (!found && extname(pathname)) throw notFound()
  const path = found ?? join(folder, 'index.html')
  const stats = fileStats(path)
  if (!stats) throw notFound('The application has not been built.')
  const etag = `"${stats.size.toString(36)}-${Math.round(stats.mtimeMs).toString(36)}"`
  const immutable = DIGEST_IN_NAME.test(path) || ENGINE_DIGEST_IN_NAME.test(path)
  return { path, type: contentTypeOf(path), etag, immutable }
}

export const contentTypeOf = (path: string) => TYPES[extname(path)] ?? 'application/octet-stream'

function safePath(folder: string, pathname: string): string | undefined {
  let decoded: string
  try {
    decoded = decodeURIComponent(pathname)
  } catch {
    return undefined
  }
  const path = normalize(join(folder, decoded))
  const inside = path === normalize(folder) || path.startsWith(normalize(folder) + sep)
  return inside && !decoded.includes('\0') ? path : undefined
}

function fileStats(path: string): Stats | undefined {
  try {
    const stats = statSync(path)
    return stats.isFile() ? stats : undefined
  } catch {
    return undefined // not there, or no name that a file can have
  }
}

/** Sends a file, or the one range that was asked for. `cutShort` stops in the middle. */
export async function sendFile(
  call: Call,
  file: FileAnswer,
  { cutShort = false } = {},
): Promise<void> {
  const { response } = call
  const { path, type } = file
  const size = statSync(path).size
  const compressible = isCompressible(type)
  const compressed = compressible && !cutShort && acceptsCompressed(call)
  // Each encoding of a file has a tag of its own.
  const etag = compressed ? file.etag?.replace(/"$/, '-br"') : file.etag
  const headers: Record<string, string> = {
    'accept-ranges': 'bytes',
    'cache-control': file.immutable ? 'private, max-age=31536000, immutable' : 'no-cache',
    'content-type': type,
    ...(etag ? { etag } : {}),
    ...(compressible ? { vary: 'accept-encoding' } : {}),
  }
  if (etag && header(call, 'if-none-match') === etag) {
    response.writeHead(304, headers).end()
    return
  }
  if (compressed) {
    const body = await compressedFile(path)
    response.writeHead(200, { ...headers, 'content-encoding': 'br', 'content-length': body.length })
    response.end(call.method === 'HEAD' ? '' : body)
    return
  }
  const condition = header(call, 'if-range')
  const asked = condition === undefined || condition === etag ? header(call, 'range') : undefined
  const range = readRange(asked, size)
  if (range === 'unsatisfiable') {
    response.writeHead(416, { ...headers, 'content-range': `bytes */${size}` }).end()
    return
  }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  headers['content-length'] = String(end - start + 1)
  if (range) headers['content-range'] = `bytes ${start}-${end}/${size}`
  response.writeHead(range ? 206 : 200, headers)
  if (call.method === 'HEAD' || size === 0) {
    response.end()
    return
  }
  const last = cutShort ? start + Math.floor((end - start) / 2) : end
  try {
    await pipeline(createReadStream(path, { start, end: last }), response, { end: !cutShort })
  } catch {
    // Players leave in the middle of a video all the time.
  }
}

function readRange(text: string | undefined, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(text ?? '') ?? []
  if (first === undefined || (first === '' && last === '')) return undefined
  const start = first === '' ? Math.max(0, size - Number(last)) : Number(first)
  const end = first === '' || last === '' ? size - 1 : Math.min(Number(last), size - 1)
  return start < size && start <= end ? { start, end } : 'unsatisfiable'
}
