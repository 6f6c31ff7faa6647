import { CancelledError } from '@tanstack/react-query'
import { appEnvironment } from '@/config/appEnvironment'
import { contentApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { readJsonFile } from '@/lib/readJsonFile'
import { parseJson } from '@/lib/ids/publicIds'
import { asRecord, isRecord } from '@/lib/valueChecks'
import type { FilePath } from '@/platform/files/contract'
import { directory, saveIndexFile } from './speechCache'

export const PRONUNCIATION_PATH = '/v1/tts/catalog'
export const PRONUNCIATION_INDEX_BYTES = 524_288
/** How long an index is fresh, and how long one that failed is left alone. */
export const PRONUNCIATION_TTL_MS = 60_000
const REQUEST_BUDGET_MS = 3000

/** From the keys of spoken texts to their recordings, which nobody has checked yet. */
export type PronunciationIndex = { recordings: Record<string, unknown>; etag?: string }

export type PronunciationIndexHandle = {
  saved: PronunciationIndex | undefined
  /** Never rejects. */
  refresh(): Promise<PronunciationIndex | undefined>
}

const origin = appEnvironment.mediaWorkerBaseUrl
const retryAfter = new Map<string, number>()

/** An index of the media worker: a shard, "course/" and a lesson, or "wordbook/" and a book. */
export function publishedPronunciationIndex(path: string): PronunciationIndexHandle {
  const client = getSessionQueryClient()
  const queryKey = ['pronunciation-index', origin, path]
  if (!client.getQueryState(queryKey)) {
    const file = readJsonFile(fileOf(path), { maxBytes: 2 * PRONUNCIATION_INDEX_BYTES })
    client.setQueryData(queryKey, storedIndex(file?.value), { updatedAt: file?.modifiedAt ?? 1 })
  }
  const saved = client.getQueryData<PronunciationIndex>(queryKey)
  return {
    saved,
    async refresh() {
      if (Date.now() < (retryAfter.get(path) ?? 0)) return saved
      try {
        return await client.fetchQuery({
          queryKey,
          queryFn: ({ signal }) => fetchIndex(path, saved, signal),
          staleTime: PRONUNCIATION_TTL_MS,
          gcTime: 5 * PRONUNCIATION_TTL_MS,
          retry: false,
        })
      } catch (error) {
        // Signing in or out cancels it, which tells nothing about the server.
        if (!(error instanceof CancelledError)) {
          retryAfter.set(path, Date.now() + PRONUNCIATION_TTL_MS)
        }
        return saved
      }
    },
  }
}

async function fetchIndex(
  path: string,
  saved: PronunciationIndex | undefined,
  signal: AbortSignal,
): Promise<PronunciationIndex> {
  const url = `${origin}${PRONUNCIATION_PATH}/${path}`
  const response = await contentApi.audioIndex(url, REQUEST_BUDGET_MS, signal, saved?.etag)
  if (response.status === 304 && saved?.etag) return saved
  // An index that was there and is gone is more likely a fault of the server than empty.
  if (response.status === 404 && !saved) return { recordings: {} }
  if (!response.ok) throw new Error('Pronunciation index unavailable')

  const body = await response.text()
  const etag = response.headers.get('etag')
  const recordings = body.length <= PRONUNCIATION_INDEX_BYTES && parseJson(body)
  if (!isRecord(recordings)) throw new Error('Invalid pronunciation index')
  signal.throwIfAborted()
  // The body goes in as it came: writing half a megabyte of JSON anew would hold up the screen.
  const head = `"origin":${JSON.stringify(origin)},"etag":${JSON.stringify(etag)}`
  saveIndexFile(fileOf(path), `{${head},"recordings":${body}}`)
  return { recordings, etag: etag ?? undefined }
}

const fileOf = (path: string): FilePath =>
  `${directory()}/pronunciation-${path.replace('/', '-')}.json`

function storedIndex(value: unknown): PronunciationIndex | undefined {
  const { recordings, etag, ...stored } = asRecord(value)
  if (stored.origin !== origin || !isRecord(recordings)) return undefined
  return { recordings, etag: typeof etag === 'string' ? etag : undefined }
}
