import { describe, expect, it } from 'vitest'
import { textMeasure } from '.'
import type { PlainTextLayout } from './contract'
import { layOutPlainText } from './plainTextLines'

const layout = (text: string, change: Partial<PlainTextLayout> = {}): PlainTextLayout => ({
  text,
  fontFamily: 'Inter_600SemiBold',
  fontSize: 10,
  lineHeight: 13,
  minWidth: 0,
  maxWidth: 60,
  width: 0,
  density: 1,
  ...change,
})
const halfWide = (text: string) => text.length * 5
const linesOf = (text: string, maxWidth = 60) =>
  layOutPlainText(layout(text, { maxWidth }), halfWide).lines.map((line) => line.text)

describe('lines', () => {
  it.each([
    { text: 'back online now', lines: ['back online', 'now'], why: 'words stay whole' },
    {
      text: '数据已保存在本机尚未同步到',
      lines: ['数据已保存在本机尚未同步', '到'],
      why: 'Chinese breaks anywhere',
    },
    {
      text: '数据已保存在本机尚未同步。',
      lines: ['数据已保存在本机尚未同', '步。'],
      why: 'no line begins with a full stop',
    },
    {
      text: '已保存在本机尚未同步到「云',
      lines: ['已保存在本机尚未同步到', '「云'],
      why: 'no line ends with an opening bracket',
    },
    {
      text: 'unbreakableword',
      lines: ['unbreakablew', 'ord'],
      why: 'a word wider than the box has to break',
    },
    { text: 'one\ntwo', lines: ['one', 'two'], why: 'the text breaks its lines itself' },
  ])('$text: $why', ({ text, lines }) => {
    expect(linesOf(text)).toEqual(lines)
  })

  it('never become fewer in a narrower box', () => {
    const text =
      'Your data is saved on this device but has not synced. 数据已保存在本机，尚未同步。'
    let fewest = 1
    for (let width = 400; width >= 20; width -= 1) {
      const count = linesOf(text, width).length
      expect(count).toBeGreaterThanOrEqual(fewest)
      fewest = count
    }
  })
})

it.each([
  { width: 0, box: 40, why: 'a short text still fills the smallest box' },
  { width: 50, box: 50, why: 'a width that is asked for is kept' },
  { width: 500, box: 60, why: 'but not beyond the largest box' },
])('gives a box $box wide: $why', ({ width, box }) => {
  const measured = textMeasure.measurePlainText(layout('ok', { width, minWidth: 40 }))
  expect(measured).toEqual({ width: box, height: 13, lineWidths: [10] })
})
