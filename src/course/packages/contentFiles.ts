/*
 * Decides where packages lie on the device: one directory for each storage namespace, encoded so
 * that a slash in it can't open a subdirectory.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { isDigest } from '@/lib/valueChecks'
import type { FilePath } from '@/platform/files/contract'

export const CONTENT_ROOT: FilePath = `documents/content/${encodeURIComponent(appEnvironment.storageNamespace)}`

/** One file for each digest, whichever keys name it. */
export function packageFile(sha256: string): FilePath {
  // Checked here because the digest becomes part of a path.
  if (!isDigest(sha256)) throw new Error('Invalid content digest.')
  return `${CONTENT_ROOT}/${sha256}.content`
}
