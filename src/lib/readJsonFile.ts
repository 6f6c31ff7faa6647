import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'

/** For the small files of caches: one that is missing, too large or broken is as good as none. */
export function readJsonFile(
  path: FilePath,
  { maxBytes = Infinity } = {},
): { value: unknown; modifiedAt: number | undefined } | undefined {
  try {
    const file = files.info(path)
    if (!file || file.size > maxBytes) return undefined
    return { value: JSON.parse(files.readTextSync(path)), modifiedAt: file.modifiedAt }
  } catch {
    return undefined
  }
}
