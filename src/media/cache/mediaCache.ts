/*
 * Adds up and empties three stores: the files of the media directory, the speech cache and what
 * the clip platform keeps. Both exported functions walk the directory with `visitMembers`, which
 * passes on only names that fit the cache and tells whether their digest is retained.
 */
import { clearSpeechCache, speechCacheUsage } from '@/media/speech/speechCache'
import { clipPreparation } from '@/platform/clip-preparation'
import { files } from '@/platform/files'
import type { FileInfo } from '@/platform/files/contract'
import { mediaDirectory } from './mediaDirectory'
import { isMediaRetained } from './retainMedia'
import type { StorageUsage } from './StorageUsage'
import { visitFiles } from '@/lib/visitFiles'

/**
 * Usage records and partial files count as members too. `<digest>.12.3.part` fits, while
 * `<digest>.part` does not and is left alone.
 */
const MEMBER_NAME = /^[\da-f]{64}\.(?:mp4|jpg|json|\d+(?:\.\d+)?\.part)$/

/** Posters and clips, recordings, and what the player keeps by itself. */
export async function mediaCacheUsage(signal?: AbortSignal): Promise<StorageUsage> {
  const own = { bytes: 0, reclaimableBytes: 0 }
  await visitMembers(signal, ({ size }, { retained }) => {
    own.bytes += size
    if (!retained) own.reclaimableBytes += size
  })
  return [await clipPreparation.mediaCacheUsage(), speechCacheUsage()].reduce(
    (sum, { bytes, reclaimableBytes }) => ({
      bytes: sum.bytes + bytes,
      reclaimableBytes: sum.reclaimableBytes + reclaimableBytes,
    }),
    own,
  )
}

/** Empties all three but for what is in use. Gives the bytes freed of posters and clips. */
export async function clearMediaCache(signal?: AbortSignal): Promise<number> {
  let freed = 0
  await visitMembers(signal, ({ path, size }, { retained }) => {
    if (retained) return
    files.remove(path)
    freed += size
  })
  // An aborted walk rejects above, so the other two stores then stay as they are.
  clearSpeechCache()
  await clipPreparation.clearMediaBytes()
  return freed
}

function visitMembers(
  signal: AbortSignal | undefined,
  visit: (file: FileInfo, state: { retained: boolean }) => void,
): Promise<void> {
  const visitMember = (file: FileInfo) => {
    // Cut at the first dot, so that `<digest>.12.3.part` gives the bare digest.
    const digest = file.name.slice(0, file.name.indexOf('.'))
    if (MEMBER_NAME.test(file.name)) visit(file, { retained: isMediaRetained(digest) })
  }
  return visitFiles(mediaDirectory(), visitMember, signal)
}
