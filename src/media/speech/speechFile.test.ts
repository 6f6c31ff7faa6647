/*
 * Checks that the first download of a process clears unfinished files from both directories and
 * spares whole ones.
 */
import { expect, it } from 'vitest'
import { files } from '@/platform/files'
import { directory, pinnedDirectory } from './speechCache'
import { speechFile } from './speechFile'

it('removes what an earlier run left half downloaded, at its own first download', async () => {
  await files.writeText(`${directory()}/a.mp3`, 'whole')
  await files.writeText(`${directory()}/b.mp3.1.1.part`, 'half')
  await files.writeText(`${pinnedDirectory()}/c.mp3.1.2.part`, 'half')
  // The text "other" has five bytes where one is expected, so this download can't succeed or add a
  // file to those counted below.
  const download = { extension: 'mp3', url: 'data:,other', budgetMs: 60_000 } as const
  await expect(speechFile({ digest: 'd'.repeat(64), bytes: 1 }, download)).rejects.toThrow()
  const left = [directory(), pinnedDirectory()].flatMap(files.list)
  expect(left.map(({ name }) => name)).toEqual(['a.mp3'])
})
