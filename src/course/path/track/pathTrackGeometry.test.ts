/*
 * Checks the layout of a level's nodes by exact coordinates, solid and dashed, and then at its
 * limits: narrow tracks, units without nodes and levels without units. Positions are compared in
 * the level's coordinates, so a unit's values also depend on the heights of the units before it.
 * The numbers follow from the shared layout constants, and a change to those moves them.
 */
import { describe, expect, it } from 'vitest'
import { pathTrackGeometry } from './pathTrackGeometry'

/** Units of so many nodes, named "unit.node". */
const level = (...sizes: number[]) =>
  sizes.map((size, unit) => ({
    nodes: Array.from({ length: size }, (_, index) => ({ id: `${unit}.${index}` })),
  }))

const rounded = (value: number) => Math.round(value * 1000) / 1000
/**
 * A row gives nodeY from its own top, so the two are added to get y in the level.
 */
const centres = (units: ReturnType<typeof pathTrackGeometry>) =>
  units.map(({ rows }) =>
    rows.map(({ top, nodeX, nodeY }) => [rounded(nodeX), rounded(top + nodeY)]),
  )
const roundedPath = (path: string) =>
  path.replace(/[\d.]+/g, (number) => String(rounded(Number(number))))

describe('the solid track', () => {
  const [first, second] = pathTrackGeometry(level(4, 3), { width: 360, dashed: false })

  it('swings from node to node and starts the next unit to the other side', () => {
    // Neighbours are 89 apart in a straight line: a swing of 44.884 leaves a step down of √(89² −
    // 44.884²) = 76.853. The last node of a unit returns to the middle.
    expect(centres([first!, second!])).toEqual([
      [
        [180, 50],
        [135.116, 126.853],
        [110, 212.236],
        [180, 267.199],
      ],
      [
        [180, 433.199],
        [224.884, 510.053],
        [180, 586.906],
      ],
    ])
    expect([first!.markerTop, first!.markerHeight, rounded(first!.bottom)]).toEqual([0, 0, 317.199])
    expect([rounded(second!.markerTop), second!.markerHeight]).toEqual([317.199, 66])
  })

  it('gives each lesson a row as narrow as its piece of track', () => {
    const windows = first!.rows.map((row) => [rounded(row.top), row.svgLeft, row.svgWidth])
    expect(windows).toEqual([
      [0, 133, 49],
      [88.427, 98, 84],
      [169.545, 98, 84],
      [239.718, 108, 74],
    ])
  })

  it('draws each curve in both rows that it crosses', () => {
    // A row holds the curve that arrives at its node and the one that leaves it, so the first and
    // last rows hold one curve and those between hold two.
    const [curve, ...others] = first!.rows.map(({ path }) => path)
    expect(others[0]!.startsWith(`${curve} M`)).toBe(true)
    expect(others[1]!.endsWith(others[2]!)).toBe(true)
    expect(roundedPath(curve!)).toBe('M 180 50 C 165.039 75.618 146.169 101.236 135.116 126.853')
  })
})

describe('the dashed track', () => {
  const units = pathTrackGeometry(level(3, 1, 2), { width: 343, focusNodeId: '0.1', dashed: true })

  it('runs on through the units, with room for the cue above the current lesson', () => {
    // The cue adds 64 above node 0.1: 42 + 94 + 64 = 200. Offsets count on across units, so 1.0
    // takes the fourth, −22, which scales by 70 / 22 to 70 left of the middle.
    expect(centres(units)).toEqual([
      [
        [171.5, 42],
        [142.864, 200],
        [117.409, 294],
      ],
      [[101.5, 436]],
      [
        [114.227, 578],
        [142.864, 672],
      ],
    ])
    expect(
      units.map(({ markerTop, markerHeight, bottom }) => [markerTop, markerHeight, bottom]),
    ).toEqual([
      [0, 0, 336],
      [336, 44, 492],
      [492, 44, 714],
    ])
  })

  it('is one line through each unit', () => {
    const paths = units.map(({ rows }) => [...new Set(rows.map(({ path }) => roundedPath(path)))])
    expect(paths).toEqual([
      ['M 171.5 42 L 157.182 121 Q 142.864 200 130.136 247 L 117.409 294'],
      [''],
      ['M 114.227 578 L 128.545 625 L 142.864 672'],
    ])
  })
})

// A node 70 wide has no room to swing on a track of 70. At 150 the solid swing is cut to 40, while
// the dashed offsets scale by 1.5: 75 − 9 × 1.5 = 61.5.
it.each([
  [{ width: 70, dashed: false }, [35, 35, 35, 35]],
  [{ width: 1, dashed: true }, [0.5, 0.5, 0.5, 0.5]],
  [{ width: 150, dashed: false }, [75, 35, 35, 75]],
  [{ width: 150, dashed: true }, [75, 61.5, 49.5, 42]],
])('keeps its nodes on a narrow track: %j', (options, xs) => {
  const [unit] = pathTrackGeometry(level(4), options)
  expect(unit!.rows.map(({ nodeX }) => rounded(nodeX))).toEqual(xs)
  for (const { svgLeft, svgWidth } of unit!.rows) {
    expect(svgLeft).toBeGreaterThanOrEqual(0)
    expect(svgLeft + svgWidth).toBeLessThanOrEqual(Math.max(1, options.width))
  }
})

it('lays out units without lessons, and levels without units', () => {
  const options = { width: 360, focusNodeId: '1.0', dashed: false }
  expect(pathTrackGeometry([], options)).toEqual([])
  // The empty first unit takes no height, but the next one isn't first and still gets its heading
  // of 66. The cue then adds 64 to the edge of 50.
  const [empty, next] = pathTrackGeometry(level(0, 1), options)
  expect(empty).toEqual({ rows: [], markerTop: 0, markerHeight: 0, bottom: 0 })
  expect(next!.rows).toMatchObject([{ top: 66, path: '', nodeX: 180, nodeY: 50 + 64 }])
})
