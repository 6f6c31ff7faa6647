/*
 * Works on the Node file platform, emptied before each case. The table settles when a poster on
 * disk counts as found, given its usage record. The last case runs retain, measure, clear and
 * release in a fixed order, since each step relies on what the one before left behind.
 */
import { beforeEach, expect, it } from 'vitest'
import { files } from '@/platform/files'
import { removeAllFiles } from '@/platform/files/index.node'
import { localPosterUriForDigest } from './localPoster'
import { clearMediaCache, mediaCacheUsage } from './mediaCache'
import { mediaDirectory } from './mediaDirectory'
import { retainMedia, retainMediaSource } from './retainMedia'

const [D, E] = ['d'.repeat(64), 'e'.repeat(64)]
const put = (name: string, text = '1234') =>
  files.writeTextSync(`${mediaDirectory()}/${name}`, text)

beforeEach(removeAllFiles)

it.each([
  { found: true, why: 'it has no usage record' },
  { found: true, record: '{"bytes":4,"lastUsed":1}', why: 'its record agrees' },
  { found: true, record: '{"bytes":3.5,"lastUsed":1}', why: 'its record is invalid' },
  { found: true, record: '{"bytes":', why: 'its record is broken' },
  { found: false, record: '{"bytes":9,"lastUsed":1}', why: 'it was cut short' },
  { found: false, poster: '', why: 'it is empty' },
])('finds a poster ($found) when $why', ({ found, record, poster }) => {
  // Without a `poster` the default '1234' is written, so a record agrees when it says 4 bytes.
  put(`${D}.jpg`, poster)
  if (record) put(`${D}.json`, record)
  expect(localPosterUriForDigest(D) !== null).toBe(found)
})

it('measures and clears its own files, and spares a digest until all have released it', async () => {
  const foreign = [`${E}.part`, `${E.toUpperCase()}.jpg`]
  // The two foreign names lack a number before `.part` or have capitals in the digest.
  for (const name of [`${D}.mp4`, `${D}.12.3.part`, `${E}.jpg`, ...foreign]) put(name)
  const first = retainMedia([D, D, 'no digest'])
  const second = retainMediaSource(files.uri(`${mediaDirectory()}/${D}.mp4`))
  first()
  // A repeated release must not use up the hold that `second` has on D.
  first()
  // D still holds 8 of the 12 bytes, which leaves E's 4.
  expect(await mediaCacheUsage()).toEqual({ bytes: 12, reclaimableBytes: 4 })
  await expect(clearMediaCache(AbortSignal.abort('left'))).rejects.toBe('left')
  expect(await clearMediaCache()).toBe(4)
  second()
  expect(await clearMediaCache()).toBe(8)
  expect(files.list(mediaDirectory())).toHaveLength(foreign.length)
})
