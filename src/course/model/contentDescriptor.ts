import { asRecord, isDigest } from '@/lib/valueChecks'

/** Names a package of JSON text by what it holds. */
export type ContentDescriptor = {
  sha256: string
  /** The digest once more. */
  revision: string
  byteCount: number
  url: string
}

/** Its address is checked only when it is downloaded: a packaged copy needs none. */
export function isContentDescriptor(value: unknown): value is ContentDescriptor {
  const { sha256, revision, byteCount } = asRecord(value)
  return (
    isDigest(sha256) &&
    revision === sha256 &&
    Number.isSafeInteger(byteCount) &&
    (byteCount as number) >= 1
  )
}

export const contentPackagePath = (sha256: string) => `/v1/content/packages/${sha256}`
