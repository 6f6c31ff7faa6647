import { files } from '../../files'
import type { FilePath } from '../../files/contract'
import { contentName, MediaRequestError, shareLoads, watchForStall } from '../shareLoads'
import type { MediaRequest } from '../shareLoads'

const FOLDER = 'cache/clip-media'
/** A few days of learning. The oldest go first. */
const MAX_FILES = 400

/** How many play from each file, or wait for it. */
const holders = new Map<FilePath, number>()
let downloadCount = 0

/**
 * The address of the whole file on the device. A player keeps the status of a refusal to itself, and
 * a loop must not wait for the network.
 */
export const holdMedia = shareLoads(loadFile)

async function loadFile({ uri, headers }: MediaRequest, signal: AbortSignal): Promise<string> {
  const digest = contentName(uri)?.slice(-64)
  // The system's players want an ending that tells what is inside.
  const path: FilePath = `${FOLDER}/${digest ?? `once-${(downloadCount += 1)}`}.mp4`
  const letGo = keep(path)
  signal.addEventListener('abort', () => {
    letGo()
    if (!digest) files.remove(path)
  })
  try {
    await files.ready()
    if (!files.info(path)) {
      await download(uri, path, headers, signal)
      removeOldest()
    }
    return files.uri(path)
  } catch (error) {
    letGo()
    throw error
  }
}

function keep(path: FilePath): () => void {
  const count = (change: number) => {
    const left = (holders.get(path) ?? 0) + change
    if (left > 0) holders.set(path, left)
    else holders.delete(path)
  }
  let isKept = true
  count(1)
  return () => {
    if (isKept) count(-1)
    isKept = false
  }
}

async function download(
  uri: string,
  path: FilePath,
  headers: MediaRequest['headers'],
  signal: AbortSignal,
): Promise<void> {
  const part: FilePath = `cache/clip-downloads/${(downloadCount += 1)}`
  const watch = watchForStall(signal)
  try {
    const { status } = await files
      .download(uri, part, { headers, signal: watch.signal, onProgress: watch.expectMore })
      .catch((error: unknown) => {
        watch.signal.throwIfAborted()
        // Each system has its own words for a lost connection.
        throw Object.assign(new Error('No answer came.', { cause: error }), {
          name: 'NetworkError',
        })
      })
    if (status !== 200) throw new MediaRequestError(status)
    await files.move(part, path)
  } finally {
    watch.end()
    files.remove(part)
  }
}

export function usage(): { bytes: number; reclaimableBytes: number } {
  const sizes = files.list(FOLDER).map(({ path, size }) => ({ size, isFree: !holders.has(path) }))
  const sum = (of: typeof sizes) => of.reduce((bytes, { size }) => bytes + size, 0)
  return { bytes: sum(sizes), reclaimableBytes: sum(sizes.filter(({ isFree }) => isFree)) }
}

/** What is playing stays: it would break off at its next loop. */
export function removeStored(): void {
  for (const { path } of files.list(FOLDER)) if (!holders.has(path)) files.remove(path)
}

function removeOldest(): void {
  if (files.names(FOLDER).length <= MAX_FILES) return
  const stored = files.list(FOLDER).filter(({ path }) => !holders.has(path))
  const byAge = stored.sort((a, b) => (a.modifiedAt ?? 0) - (b.modifiedAt ?? 0))
  for (const { path } of byAge.slice(0, MAX_FILES / 4)) files.remove(path)
}
