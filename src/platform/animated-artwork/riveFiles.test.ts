import { RiveFileFactory } from '@rive-app/react-native'
import { expect, it, vi } from 'vitest'
import { animatedArtwork } from './index.tsx'

vi.mock('@rive-app/react-native', () => ({ RiveFileFactory: { fromSource: vi.fn() } }))

it('keeps one loaded file for each source, and loads it anew only after a failure', async () => {
  const load = vi.mocked(RiveFileFactory.fromSource)
  load.mockRejectedValueOnce(new Error('No memory'))
  load.mockImplementation(async () => ({}) as never)
  await expect(animatedArtwork.load(1)).rejects.toThrow('No memory')
  const file = await animatedArtwork.load(1)
  expect(await animatedArtwork.load(1)).toBe(file)
  expect(await animatedArtwork.load(2)).not.toBe(file)
  expect(load).toHaveBeenCalledTimes(3)
})
