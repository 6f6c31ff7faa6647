import { queryOptions, type QueryKey } from '@tanstack/react-query'
import { abortError } from '@/lib/errors/abortError'
import { errorText } from '@/lib/errors/errorText'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { cachePolicy } from './cachePolicy'

/** Raised when stored documents must be fetched again in full. They are still shown until then. */
export const CONDITIONAL_CACHE_VERSION = 1

export type ConditionalCacheEntry<T> = { value: T; etag?: string; cacheVersion: number }

/** Keeps an answer across restarts. Device settings have this shape. */
export type ReadCache<Entry> = {
  get(): Promise<Entry | null>
  set(entry: Entry | null): { commit(): Promise<unknown> }
}

type CachedRead<Entry, Data> = {
  key: QueryKey
  cache: ReadCache<Entry>
  staleTime: number
  select: (entry: Entry) => Data
  load: (stored: Entry | null, signal: AbortSignal) => Promise<Entry>
}

type ConditionalRead<T> = {
  key: QueryKey
  cache: ReadCache<ConditionalCacheEntry<T>>
  /** Gives null when the server says that the document with this tag is still the newest. */
  fetch: (
    etag: string | undefined,
    signal: AbortSignal,
  ) => Promise<{ value: unknown; etag?: string } | null>
  /** Throws on a document that can't be used. */
  decode: (value: unknown) => T
  languageIndependent?: boolean
}

/** Shows what an earlier run stored at once, and what the loader brings as soon as it is there. */
export function cachedReadQuery<Entry, Data>(read: CachedRead<Entry, Data>) {
  const { key, cache, staleTime, select, load } = read
  return queryOptions({
    queryKey: key,
    staleTime,
    networkMode: 'always',
    queryFn: async ({ signal, client }): Promise<Data> => {
      const assertWanted = () => {
        if (signal.aborted) throw abortError('Read cancelled.')
      }
      let stored: Entry | null = null
      try {
        stored = await cache.get()
        if (stored && !signal.aborted && client.getQueryData(key) === undefined) {
          client.setQueryData<Data>(key, select(stored), { updatedAt: 0 }) // stale from the start
        }
      } catch (error) {
        debugFail('state', 'cache_restore_failed', { reason: errorText(error) })
      }
      assertWanted()
      const entry = await load(stored, signal)
      assertWanted()
      const data = select(entry)
      if (entry !== stored) {
        try {
          await cache.set(entry).commit()
        } catch (error) {
          debugFail('state', 'cache_persist_failed', { reason: errorText(error) })
        }
        assertWanted()
      }
      return data
    },
  })
}

/** Reads a server document that carries an entity tag, and keeps it on the device. */
export function conditionalReadQuery<T>(read: ConditionalRead<T>) {
  const { key, cache, fetch, decode, languageIndependent } = read
  return queryOptions({
    ...cachedReadQuery<ConditionalCacheEntry<T>, T>({
      key,
      cache,
      staleTime: cachePolicy.query.staleMs,
      select: (entry) => entry.value,
      async load(stored, signal) {
        const etag = stored?.cacheVersion === CONDITIONAL_CACHE_VERSION ? stored.etag : undefined
        const answer = await fetch(etag, signal)
        if (answer) {
          debugLog('state', 'metadata_received', { key })
          const value = decode(answer.value)
          return { value, etag: answer.etag, cacheVersion: CONDITIONAL_CACHE_VERSION }
        }
        if (!stored || !etag) throw new Error('Metadata returned 304 without a cached ETag.')
        debugLog('state', 'metadata_not_modified', { key })
        return stored
      },
    }),
    meta: { languageIndependent: languageIndependent === true },
    refetchOnMount: 'always',
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    refetchInterval: false,
    refetchIntervalInBackground: false,
  })
}
