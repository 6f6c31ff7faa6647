/*
 * Serves the packaged exit artwork piece by piece as base64, with the total size in every answer
 * so that the caller knows when it has all. The file behind an asset is located and measured once,
 * then reused for later offsets.
 */
import { rule } from '@/course/model/cardRule'
import { COURSE_EXIT_FOX_CHUNK_BYTES, COURSE_EXIT_FOX_MAX_BYTES } from '@/course/model/courseHost'
import { asRecord } from '@/lib/valueChecks'
import { packagedFiles } from '@/platform/packaged-files'
import animation from '../../../../assets/mascot/exit-confirmation/fox-loop.riv'
import poster from '../../../../assets/mascot/exit-confirmation/fox-poster.webp'
import type { ExitFoxChunk } from '../host/protocol'

type PackagedFile = { uri: string; size: number }

const ASSETS = new Map<unknown, number>([
  ['animation', animation],
  ['poster', poster],
])
/**
 * Holds promises rather than results, so reads that start together share one lookup.
 */
const resolved = new Map<number, Promise<PackagedFile>>()

/** A piece of the artwork for the page's own question before leaving, small enough for one message. */
export async function readCourseExitFoxChunk(request: unknown): Promise<ExitFoxChunk> {
  const { asset: name, offset } = asRecord(request)
  const asset = ASSETS.get(name)
  rule(asset !== undefined && isChunkStart(offset), 'Invalid exit artwork request')
  // Drops the entry and passes the error on, so the next read looks the file up afresh.
  const forget = (error: unknown) => {
    resolved.delete(asset)
    throw error
  }
  if (!resolved.has(asset)) resolved.set(asset, resolveFile(asset).catch(forget))
  const { uri, size } = await resolved.get(asset)!
  rule(offset < size, 'Exit animation offset exceeds file size')
  // The last piece is shorter: with chunks of 131072 bytes, a file of 300000 gives 37856 at offset
  // 262144.
  const length = Math.min(COURSE_EXIT_FOX_CHUNK_BYTES, size - offset)
  return {
    totalBytes: size,
    base64: await packagedFiles.readBase64(uri, { offset, length }).catch(forget),
  }
}

async function resolveFile(asset: number): Promise<PackagedFile> {
  const uri = await packagedFiles.localUri(asset)
  rule(uri !== undefined && uri.startsWith('file:'), 'Missing packaged exit animation')
  // An unknown size becomes 0, which the next rule rejects.
  const size = (await packagedFiles.size(uri)) ?? 0
  rule(size > 0 && size <= COURSE_EXIT_FOX_MAX_BYTES, 'Invalid packaged exit animation')
  return { uri, size }
}

const isChunkStart = (offset: unknown): offset is number =>
  typeof offset === 'number' &&
  offset >= 0 &&
  offset < COURSE_EXIT_FOX_MAX_BYTES &&
  offset % COURSE_EXIT_FOX_CHUNK_BYTES === 0
