/*
 * Tests two services behind the course page: the daily limit on the coach, and reading the exit
 * artwork in chunks. The coach's cases build on each other's stored counts, so their order
 * matters.
 */
import { readFileSync } from 'node:fs'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { packagedFiles } from '@/platform/packaged-files'
import { claimCourseCoach } from './claimCourseCoach'
import { readCourseExitFoxChunk } from './readCourseExitFoxChunk'

describe('the coach', () => {
  it('appears three times a local day for each cue and space, however many ask at once', async () => {
    const claim = (day: number, hour: number, cue: unknown = 5, scope = 'space') =>
      claimCourseCoach(scope, cue, new Date(2025, 4, day, hour))
    // Four claims on one day, from its first hour to its last, compete for three places.
    const together = await Promise.all([0, 1, 12, 23].map((hour) => claim(2, hour)))
    expect(together.filter(Boolean)).toHaveLength(3)
    // Another cue, another scope and the next day each start a count of their own. The last claim
    // also moves the stored day to the 3rd, which the check below relies on.
    expect([
      await claim(2, 23, 'comfort'),
      await claim(2, 23, 5, 'guest'),
      await claim(3, 0),
    ]).toEqual([true, true, true])
    expect(await claim(2, 23), 'a clock that was set back').toBe(false)
    await expect(claim(3, 0, '5')).rejects.toThrow('Invalid course coach cue')
  })
})

describe('the exit artwork', () => {
  const CHUNK = 131_072

  it('arrives whole in chunks', async () => {
    const path = 'assets/course-entry/fox-phone-loop.webp' // larger than two chunks
    // The first answer is no `file:` address, so the first read fails; later ones get the real
    // file.
    const localUri = vi
      .spyOn(packagedFiles, 'localUri')
      .mockResolvedValueOnce('resource')
      .mockResolvedValue(`file://${process.cwd()}/${path}`)
    onTestFinished(() => localUri.mockRestore())
    const read = (offset: number) => readCourseExitFoxChunk({ asset: 'animation', offset })
    await expect(read(0)).rejects.toThrow('Missing packaged exit animation')

    const chunks = await Promise.all([0, CHUNK, 2 * CHUNK].map(read))
    expect(
      Buffer.concat(chunks.map(({ base64 }) => Buffer.from(base64, 'base64'))).equals(
        readFileSync(path),
      ),
    ).toBe(true)
    // One lookup for the read that failed and one shared by the three chunks: a failure is
    // forgotten, a success is kept.
    expect(localUri).toHaveBeenCalledTimes(2)
    await expect(read(3 * CHUNK)).rejects.toThrow('Exit animation offset exceeds file size')
  })

  // Half a chunk is no chunk start, 16 chunks lie beyond the permitted range, and `toString` must
  // not be found as an inherited name.
  it.each([
    { asset: 'poster', offset: CHUNK / 2 },
    { asset: 'poster', offset: 16 * CHUNK },
    { asset: 'toString', offset: 0 },
    null,
  ])('is not read for %j', (request) =>
    expect(readCourseExitFoxChunk(request)).rejects.toThrow('Invalid exit artwork request'),
  )
})
