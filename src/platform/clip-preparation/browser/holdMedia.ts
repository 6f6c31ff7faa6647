import { fetch } from '../../fetch'
import type { MediaHeaders } from '../contract'
import { readStoredMedia, storeMedia } from './mediaCache'

/** `bytes` fails when the hold is released first. */
export type HeldMedia = { bytes: Promise<Blob>; release(): void }

export class MediaRequestError extends Error {
  override name = 'MediaRequestError'
  readonly status: number

  constructor(status: number) {
    super(`The media request was answered with ${status}.`)
    this.status = status
  }
}

type Load = { bytes: Promise<Blob>; abort: AbortController; holders: number; request: string }

const STALLED_MS = 15_000

const loads = new Map<string, Load>()

/**
 * The whole file, fetched once for all who want it at the same time. A video element can't send
 * headers and hides the status of a refusal, and clips are short: so it plays from memory.
 */
export function holdMedia(
  uri: string,
  headers: MediaHeaders,
  priority: RequestPriority = 'auto',
): HeldMedia {
  const name = contentName(uri) ?? uri
  const request = JSON.stringify([uri, headers])
  const released = new AbortController()
  let load: Load

  const join = (): Promise<Blob> => {
    load = loads.get(name) ?? startLoad(name, request, { uri, headers, priority })
    load.holders += 1
    return load.bytes.catch((error: unknown) => {
      // The shared request was sent with another caller's ticket: try again with ours.
      if (load.request === request || released.signal.aborted) throw error
      return join()
    })
  }
  const bytes = new Promise<Blob>((resolve, reject) => {
    join().then(resolve, reject)
    released.signal.addEventListener('abort', () => reject(released.signal.reason))
  })
  bytes.catch(() => {}) // a preload doesn't wait for it

  return {
    bytes,
    release() {
      if (released.signal.aborted) return
      released.abort()
      load.holders -= 1
      if (load.holders > 0) return
      load.abort.abort()
      if (loads.get(name) === load) loads.delete(name)
    },
  }
}

export async function withMedia<Result>(
  uri: string,
  headers: MediaHeaders,
  read: (bytes: Blob) => Promise<Result>,
): Promise<Result> {
  const media = holdMedia(uri, headers)
  try {
    return await read(await media.bytes)
  } finally {
    media.release()
  }
}

type MediaRequest = { uri: string; headers: MediaHeaders; priority: RequestPriority }

function startLoad(name: string, request: string, media: MediaRequest): Load {
  const abort = new AbortController()
  const load = { bytes: loadBytes(media, abort.signal), abort, holders: 0, request }
  loads.set(name, load)
  load.bytes.catch(() => loads.get(name) === load && loads.delete(name))
  return load
}

async function loadBytes({ uri, ...init }: MediaRequest, signal: AbortSignal): Promise<Blob> {
  const name = contentName(uri)
  const stored = name && (await readStoredMedia(name))
  if (stored) return stored
  const bytes = await download(uri, { ...init, signal })
  if (name) storeMedia(name, bytes)
  return bytes
}

/** Fails once nothing has arrived for a while: a dead connection may never end by itself. */
async function download(uri: string, { signal, ...init }: RequestInit & { signal: AbortSignal }) {
  const stalled = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const expectMore = () => {
    clearTimeout(timer)
    const reason = new DOMException('Nothing has arrived for a while.', 'TimeoutError')
    timer = setTimeout(() => stalled.abort(reason), STALLED_MS)
  }
  expectMore()
  try {
    const either = AbortSignal.any([signal, stalled.signal])
    const response = await fetch(uri, { ...init, signal: either, cache: 'no-store' })
    if (!response.ok) throw new MediaRequestError(response.status)
    const watch = new TransformStream<Uint8Array, Uint8Array>({
      transform(chunk, controller) {
        expectMore()
        controller.enqueue(chunk)
      },
    })
    const { headers } = response
    return await new Response(response.body?.pipeThrough(watch), { headers }).blob()
  } finally {
    clearTimeout(timer)
  }
}

/** Media that is named by its digest is the same with every ticket, and never changes. */
const contentName = (uri: string): string | undefined =>
  /^https:\/\/[^?#]+\/[0-9a-f]{64}(?=[?#]|$)/.exec(uri)?.[0]
