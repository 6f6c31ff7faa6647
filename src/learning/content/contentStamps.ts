import { replaceRows, type SqlWriter } from '@/lib/replica/rowBatches'

/** Raised when every cached material must be fetched again. */
const CLIP_STAMP_VERSION = 3

/** The stamps that go together with the materials. */
export const CLIP_STAMPS = "(key GLOB 'clip:*' OR key GLOB 'window:*')"

export const clipStampKey = (spaceUuid: string, clipUuid: string): string =>
  `clip:${spaceUuid}:${clipUuid}:v${CLIP_STAMP_VERSION}`

/** Notes that what these keys stand for has been fetched just now. */
export function writeStamps(store: SqlWriter, keys: readonly string[]): Promise<void> {
  const rows = keys.map((key) => ({ id: key, key, fetched_at: Date.now() }))
  return replaceRows(store, 'content_cache_entries', rows)
}
