import { clearSpeechCache, speechCacheUsage } from '@/media/speech/speechCache'
import { clipPreparation } from '@/platform/clip-preparation'
import { files } from '@/platform/files'
import type { FileInfo } from '@/platform/files/contract'
import { mediaDirectory } from './mediaDirectory'
import { isMediaRetained } from './retainMedia'
import type { StorageUsage } from './StorageUsage'

const MEMBER_NAME = /^[\da-f]{64}\.(?:mp4|jpg|json|\d+(?:\.\d+)?\.part)$/
const FILES_IN_ONE_GO = 16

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
  clearSpeechCache()
  await clipPreparation.clearMediaBytes()
  return freed
}

/** Gives way to the screen now and then, so each file is looked at anew when its turn comes. */
async function visitMembers(
  signal: AbortSignal | undefined,
  visit: (file: FileInfo, state: { retained: boolean }) => void,
): Promise<void> {
  signal?.throwIfAborted()
  const members = files.list(mediaDirectory()).filter(({ name }) => MEMBER_NAME.test(name))
  for (const [index, { path, name }] of members.entries()) {
    if (index % FILES_IN_ONE_GO === 0) {
      await new Promise((resume) => setTimeout(resume, 0))
      signal?.throwIfAborted()
    }
    const file = files.info(path)
    if (file) visit(file, { retained: isMediaRetained(name.slice(0, name.indexOf('.'))) })
  }
}
