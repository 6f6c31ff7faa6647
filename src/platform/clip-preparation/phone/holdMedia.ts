import { files } from '../../files'
import type { FileInfo, FilePath } from '../../files/contract'
import { contentName, MediaRequestError, shareLoads, watchForStall } from '../shareLoads'
import type { MediaRequest } from '../shareLoads'

const STORED = 'cache/clip-media'
/** What is on its way, and what may be another file at the same address next time. */
const PASSING = 'cache/clip-downloads'
/** A few days of learning. */
const MAX_BYTES = 400 * 2 ** 20
/** More goes than has to, so that it isn't at each new clip. */
const TRIMMED_BYTES = 300 * 2 ** 20
/** Nothing is kept on a phone with less room than this. Recordings want 128 MB of it. */
const SHORTAGE_BYTES = 160 * 2 ** 20

/** How many play from each file, or wait for it. */
const holders = new Map<FilePath, number>()
let passingCount = 0
/** Unknown until it is needed: a phone takes a while to look at every file. */
let storedBytes: number | undefined

/**
 * The address of the whole file on the device. A player keeps the status of a refusal to itself, and
 * a loop must not wait for the network.
 */
export const holdMedia = shareLoads(loadFile)

async function loadFile(media: MediaRequest, signal: AbortSignal): Promise<string> {
  await tidyUp()
  const path = storedAt(media.uri)
  if (!path) {
    const passing = await download(media, signal)
    signal.addEventListener('abort', () => files.remove(passing))
    return files.uri(passing)
  }
  const letGo = keep(path)
  signal.addEventListener('abort', letGo)
  try {
    if (!files.info(path)) {
      await files.move(await download(media, signal), path)
      makeRoomAfter(path)
    }
    return files.uri(path)
  } catch (error) {
    letGo()
    throw error
  }
}

function storedAt(uri: string): FilePath | undefined {
  const digest = contentName(uri)?.slice(-64)
  return digest ? `${STORED}/${digest}.mp4` : undefined
}

/** For a file that can't be played: a phone that lost its power may have kept only its name. */
export function discardMedia(uri: string): void {
  const path = storedAt(uri)
  if (path) files.remove(path)
}

let tidying: Promise<void> | undefined

/** A run that the system ended has left its passing files behind, under the names of this run's. */
function tidyUp(): Promise<void> {
  return (tidying ??= files.ready().then(() => {
    for (const name of files.names(PASSING)) files.remove(`${PASSING}/${name}`)
  }))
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

async function download({ uri, headers }: MediaRequest, signal: AbortSignal): Promise<FilePath> {
  if (files.freeBytes() < SHORTAGE_BYTES) removeStored()
  // The system's players want an ending that tells what is inside.
  const path: FilePath = `${PASSING}/${(passingCount += 1)}.mp4`
  const watch = watchForStall(signal)
  try {
    const { status } = await files
      .download(uri, path, { headers, signal: watch.signal, onProgress: watch.expectMore })
      .catch((error: unknown) => {
        watch.signal.throwIfAborted()
        // Each system has its own words for a lost connection.
        throw Object.assign(new Error('No answer came.', { cause: error }), {
          name: 'NetworkError',
        })
      })
    if (status !== 200) throw new MediaRequestError(status)
    return path
  } catch (error) {
    files.remove(path)
    throw error
  } finally {
    watch.end()
  }
}

/** The oldest go first, but never what is playing. */
function makeRoomAfter(added: FilePath): void {
  if (storedBytes === undefined) storedBytes = bytesOf(files.list(STORED))
  else storedBytes += files.info(added)?.size ?? 0
  if (storedBytes <= MAX_BYTES) return
  const stored = files.list(STORED) // the system may have removed some
  storedBytes = bytesOf(stored)
  for (const { path, size } of stored.sort((a, b) => (a.modifiedAt ?? 0) - (b.modifiedAt ?? 0))) {
    if (storedBytes <= TRIMMED_BYTES) return
    if (holders.has(path)) continue
    files.remove(path)
    storedBytes -= size
  }
}

export async function usage(): Promise<{ bytes: number; reclaimableBytes: number }> {
  await tidyUp()
  const stored = files.list(STORED)
  return {
    bytes: bytesOf(stored) + bytesOf(files.list(PASSING)),
    reclaimableBytes: bytesOf(stored.filter(({ path }) => !holders.has(path))),
  }
}

/** What is playing stays: it would break off at its next loop. */
export function removeStored(): void {
  for (const { path } of files.list(STORED)) if (!holders.has(path)) files.remove(path)
  storedBytes = undefined
}

const bytesOf = (stored: FileInfo[]) => stored.reduce((bytes, { size }) => bytes + size, 0)
