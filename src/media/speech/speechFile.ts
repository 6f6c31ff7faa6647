/*
 * Gives the local address of a recording, downloading it when neither the pinned nor the cached
 * directory has it whole. A request to persist puts the file in the pinned directory, by a move if
 * it is already cached. Downloads and moves are shared by their target path, and a download gets
 * its final name only after its size and digest are checked.
 */
import { RequestTimeoutError } from '@/lib/errors/requestErrors'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'
import { directory, pinnedDirectory, retainSpeech, trim } from './speechCache'
import type { SpeechRecording } from './speechRecording'

type SpeechDownload = { extension: 'mp3' | 'wav'; url: string; budgetMs: number; persist?: boolean }

/**
 * Keyed by the path that is being filled. An entry goes away on success and on failure, so a
 * failed download can be tried again at once.
 */
const running = new Map<FilePath, Promise<string>>()
let downloadCount = 0

/** The address of a recording on the device. What is downloaded counts only with the right digest. */
export async function speechFile(
  recording: SpeechRecording,
  download: SpeechDownload,
): Promise<string> {
  const { pinned, cached } = placesOf(recording, download.extension)
  const isWhole = (path: FilePath) => files.info(path)?.size === recording.bytes

  // A file that is being moved may be found in neither place, or be gone before it is played.
  const pinning = running.get(pinned)
  if (pinning) return pinning
  if (isWhole(pinned)) return files.uri(pinned)
  if (isWhole(cached)) {
    return download.persist ? once(pinned, () => pin(cached, pinned)) : files.uri(cached)
  }
  // This comes after both lookups, so a full disk stops new downloads but neither playing nor
  // pinning a file that is there.
  if (files.freeBytes() < cachePolicy.speech.reserveBytes) {
    throw new Error('Insufficient storage for speech')
  }
  const target = download.persist ? pinned : cached
  return once(target, () => fetchVerified(recording, target, download))
}

export function isOnDevice(recording: SpeechRecording): boolean {
  const { pinned, cached } = placesOf(recording, 'mp3')
  return [pinned, cached].some((path) => files.info(path)?.size === recording.bytes)
}

function placesOf({ digest }: SpeechRecording, extension: SpeechDownload['extension']) {
  const name = `${digest}.${extension}`
  const pinned: FilePath = `${pinnedDirectory()}/${name}`
  const cached: FilePath = `${directory()}/${name}`
  return { pinned, cached }
}

function once(target: FilePath, obtain: () => Promise<string>): Promise<string> {
  // The cleanup runs in a later microtask, so it can't come before the entry is set below.
  const uri = running.get(target) ?? obtain().finally(() => running.delete(target))
  running.set(target, uri)
  return uri
}

/**
 * When the move fails, the cached copy still plays, and the next request to persist tries the move
 * again.
 */
const pin = (cached: FilePath, pinned: FilePath) =>
  files.move(cached, pinned).then(
    () => files.uri(pinned),
    () => files.uri(cached),
  )

async function fetchVerified(
  recording: SpeechRecording,
  target: FilePath,
  { url, budgetMs, persist }: SpeechDownload,
): Promise<string> {
  // This has to come before the first partial file exists, or it would delete a download of this
  // run.
  if (downloadCount === 0) removeLeftovers()
  downloadCount += 1
  const partial: FilePath = `${target}.${Date.now()}.${downloadCount}.part`
  const release = retainSpeech(recording)
  const deadline = new AbortController()
  const timer = setTimeout(() => deadline.abort(new RequestTimeoutError(budgetMs)), budgetMs)
  try {
    const { status } = await files.download(url, partial, { signal: deadline.signal })
    if (status !== 200) throw new Error(`Speech download answered with status ${status}`)
    // The digest is computed only when the size is right. Later lookups compare sizes alone,
    // relying on this check.
    const isIntact =
      files.info(partial)?.size === recording.bytes &&
      (await files.sha256(partial)) === recording.digest
    if (!isIntact) throw new Error('Speech integrity mismatch')
    await files.move(partial, target)
    // Not waited for: somebody wants to hear this.
    if (!persist) trim().catch(() => {})
    return files.uri(target)
  } catch (error) {
    files.remove(partial)
    throw error
  } finally {
    clearTimeout(timer)
    release()
  }
}

/** Downloads that an earlier run didn't finish. Nothing else would ever delete them. */
function removeLeftovers(): void {
  for (const place of [directory(), pinnedDirectory()]) {
    for (const name of files.names(place)) {
      if (name.endsWith('.part')) files.remove(`${place}/${name}`)
    }
  }
}
