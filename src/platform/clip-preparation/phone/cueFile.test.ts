import { expect, it } from 'vitest'
import { frequencyOf } from '../cues'
import { cueFile } from './cueFile'

it('writes a sound of the right pitch and length, by what its own header says', () => {
  const NOTE = 9
  const { buffer } = cueFile({ notes: [NOTE, NOTE], stepMs: 500, ringMs: 500 })
  const header = new DataView(buffer)
  const rate = header.getUint32(24, true)
  const samples = new Int16Array(buffer, 44, header.getUint32(40, true) / 2)
  expect(samples.length / rate).toBe(1)

  const rises = samples.filter((sample, at) => sample >= 0 && samples[at - 1]! < 0).length
  expect(Math.abs(rises - frequencyOf(NOTE, 1))).toBeLessThan(5)
  const loudest = (from: number, to: number) =>
    Math.max(...samples.slice(from * rate, to * rate).map(Math.abs))
  expect(loudest(0, 0.1)).toBeGreaterThan(4000)
  expect(loudest(0.49, 0.5)).toBeLessThan(50) // a note that is cut off clicks
})
