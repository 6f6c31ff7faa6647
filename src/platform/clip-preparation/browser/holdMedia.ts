import { fetch } from '../../fetch'
import type { MediaHeaders } from '../contract'
import { contentName, MediaRequestError, shareLoads, watchForStall } from '../shareLoads'
import type { MediaRequest } from '../shareLoads'
import { readStoredMedia, storeMedia } from './mediaCache'

/**
 * The whole file. A video element can't send headers and hides the status of a refusal, and clips are
 * short: so it plays from memory.
 */
export const holdMedia = shareLoads(loadBytes)

export async function withMedia<Result>(
  uri: string,
  headers: MediaHeaders,
  read: (bytes: Blob) => Promise<Result>,
): Promise<Result> {
  const media = holdMedia(uri, headers)
  try {
    return await read(await media.content)
  } finally {
    media.release()
  }
}

async function loadBytes({ uri, ...init }: MediaRequest, signal: AbortSignal): Promise<Blob> {
  const name = contentName(uri)
  const stored = name && (await readStoredMedia(name))
  if (stored) return stored
  const bytes = await download(uri, { ...init, signal })
  if (name) storeMedia(name, bytes)
  return bytes
}

async function download(uri: string, { signal, ...init }: RequestInit & { signal: AbortSignal }) {
  const watch = watchForStall(signal)
  try {
    const response = await fetch(uri, { ...init, signal: watch.signal, cache: 'no-store' })
    if (!response.ok) throw new MediaRequestError(response.status)
    const arrivals = new TransformStream<Uint8Array, Uint8Array>({
      transform(chunk, controller) {
        watch.expectMore()
        controller.enqueue(chunk)
      },
    })
    const { headers } = response
    return await new Response(response.body?.pipeThrough(arrivals), { headers }).blob()
  } finally {
    watch.end()
  }
}
