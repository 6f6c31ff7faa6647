const CACHE_NAME = 'clip-media'
/** A few days of learning. The oldest go first. */
const MAX_FILES = 400

// A browser may refuse its storage, or run out of it. Clips then come from the network each time.

export async function readStoredMedia(name: string): Promise<Blob | undefined> {
  try {
    const stored = await caches.match(name, { cacheName: CACHE_NAME })
    return await stored?.blob()
  } catch {
    return undefined
  }
}

let writes: Promise<unknown> = Promise.resolve()

export function storeMedia(name: string, bytes: Blob): void {
  writes = writes.then(() => write(name, bytes)).catch(() => {})
}

export async function storedMediaBytes(): Promise<number> {
  await writes
  const stored = await (await caches.open(CACHE_NAME)).matchAll()
  return stored.reduce((sum, { headers }) => sum + Number(headers.get('content-length')), 0)
}

export async function clearStoredMedia(): Promise<void> {
  await writes
  await caches.delete(CACHE_NAME)
}

async function write(name: string, bytes: Blob): Promise<void> {
  const cache = await caches.open(CACHE_NAME)
  const headers = { 'content-type': bytes.type, 'content-length': String(bytes.size) }
  await cache.put(name, new Response(bytes, { headers }))
  const oldest = (await cache.keys()).slice(0, -MAX_FILES)
  await Promise.all(oldest.map((request) => cache.delete(request)))
}
