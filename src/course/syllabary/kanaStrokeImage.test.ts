import { expect, it } from 'vitest'
import { kanaChartGroups } from './kanaChartGroups'
import { kanaStrokeImage, kanaStrokeReaders } from './kanaStrokeImage'

const cells = kanaChartGroups.flatMap(({ rows }) => rows.flat())

it('lays out 104 kana, with gaps that keep the columns', () => {
  expect(kanaChartGroups.map(({ id, rows }) => [id, rows.length, rows[0]!.length])).toEqual([
    ['clear', 11, 5],
    ['voiced', 5, 5],
    ['contracted', 11, 3],
  ])
  expect(
    kanaChartGroups.every(({ rows }) => rows.every((row) => row.length === rows[0]!.length)),
  ).toBe(true)
  expect(new Set(cells.map(({ hiragana }) => hiragana).filter(Boolean)).size).toBe(104)
  expect(kanaChartGroups[0]!.rows[7]![1]).toEqual({
    group: 'clear',
    hiragana: '',
    katakana: '',
    romaji: '',
  })
})

it('writes every kana in katakana and in Latin letters', () => {
  expect(cells.find(({ hiragana }) => hiragana === 'きゃ')).toMatchObject({
    katakana: 'キャ',
    romaji: 'kya',
  })
  for (const { hiragana, katakana, romaji } of cells) {
    const shifted = [...hiragana].map((kana) => String.fromCharCode(kana.charCodeAt(0) + 0x60))
    expect(katakana).toBe(shifted.join(''))
    expect(romaji).toMatch(hiragana ? /^[a-z]{1,3}$/ : /^$/)
  }
})

it('has a drawing for each kana of one sign, in both scripts', () => {
  const single = cells.filter(({ group, hiragana }) => group !== 'contracted' && hiragana)
  expect([...kanaStrokeReaders.keys()]).toEqual(
    single.flatMap(({ hiragana, katakana }) => [hiragana, katakana]),
  )
  for (const character of ['', 'きゃ', 'キャ', ' あ', 'constructor', '日']) {
    expect(kanaStrokeImage(character), character).toBeUndefined()
  }
  expect(kanaStrokeImage('あ')).toBe(kanaStrokeImage('あ'))
})

it.each([
  ['し', 1],
  ['あ', 3],
  ['き', 4],
  ['ぱ', 4],
  ['ホ', 4],
])('writes %s in %i strokes', (kana, strokes) => {
  expect(kanaStrokeImage(kana)!.paths).toHaveLength(strokes)
})

it('knows where the pen is along every stroke', () => {
  for (const [kana, read] of kanaStrokeReaders) {
    const { paths, metrics } = read()
    expect(metrics, kana).toHaveLength(paths.length)
    metrics.forEach(({ length, step, points }, stroke) => {
      const start = paths[stroke]!.match(/[\d.]+/g)!
        .slice(0, 2)
        .map(Number)
      expect(Math.hypot(points[0]![0] - start[0]!, points[0]![1] - start[1]!)).toBeLessThan(0.1)
      const lastSegment = length - (points.length - 2) * step
      expect(lastSegment, kana).toBeGreaterThan(0)
      const straight = points
        .slice(1)
        .map(([x, y], index) => Math.hypot(x - points[index]![0], y - points[index]![1]))
      expect(Math.max(...straight), kana).toBeLessThan(step + 0.15)
      expect(straight.at(-1), kana).toBeLessThan(lastSegment + 0.15)
      // Cutting the corners of sharp bends saves a little, but never much.
      const sum = straight.reduce((total, piece) => total + piece, 0)
      expect(sum / length, kana).toBeGreaterThan(0.9)
    })
  }
})
