/*
 * Finds the poster file of a digest and gives its URI, provided that its size on disk agrees with
 * the JSON record kept beside it.
 */
import { readJsonFile } from '@/lib/readJsonFile'
import { asRecord, isDigest } from '@/lib/valueChecks'
import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'
import { mediaDirectory } from './mediaDirectory'

export function localPosterUriForDigest(digest: string | null | undefined): string | null {
  return digest && hasLocalPoster(digest) ? files.uri(posterPath(digest)) : null
}

/** A poster of another size than its usage record says was cut short or replaced. */
export function hasLocalPoster(digest: string): boolean {
  const size = isDigest(digest) && files.info(posterPath(digest))?.size
  // A missing or empty file fails first. Without a usable record the size is compared with itself,
  // so a file with any content counts. Recorded 500 against found 300 gives false.
  return Boolean(size) && (recordedBytes(digest) ?? size) === size
}

const posterPath = (digest: string): FilePath => `${mediaDirectory()}/${digest}.jpg`

function recordedBytes(digest: string): number | undefined {
  const { bytes, lastUsed } = asRecord(readJsonFile(`${mediaDirectory()}/${digest}.json`)?.value)
  const isValid = typeof bytes === 'number' && Number.isSafeInteger(bytes) && bytes > 0
  return isValid && Number.isFinite(lastUsed) ? bytes : undefined
}
