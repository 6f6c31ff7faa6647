import { expect, it } from 'vitest'
import { ringGeometry } from './ringGeometry'

const rounded = (path: string) =>
  path.replace(/\d+\.\d+/g, (number) => String(Number(Number(number).toFixed(2))))

it.each([
  { progress: 0.25, arc: 'M 54 4.17 A 46 46 0 0 1 95.83 46', showsTrack: true },
  { progress: 0.5, arc: 'M 54 4.17 A 46 46 0 0 1 54 95.83', showsTrack: true },
  { progress: 1, arc: 'M 56.65 4.48 A 46 46 0 1 1 46 4.17', showsTrack: false },
])('paints exactly $progress of the ring', ({ progress, arc, showsTrack }) => {
  const ring = ringGeometry(progress)
  expect({ arc: rounded(ring.arc), showsTrack: ring.showsTrack }).toEqual({ arc, showsTrack })
})

it('shows nothing at 0, and only the gap before there is room for an arc', () => {
  expect(ringGeometry(0)).toMatchObject({ showsArc: false, showsHead: false })
  expect(ringGeometry(0.02)).toMatchObject({ showsArc: false, showsHead: true })
})
