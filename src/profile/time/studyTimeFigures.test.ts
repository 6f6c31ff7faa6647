import { expect, it } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { axisTopMinutes } from './axisTopMinutes'
import { listeningLabel, MINUTE_MS } from './listeningLabel'

it.each([
  [-5, '0 分钟'],
  [NaN, '0 分钟'],
  [Infinity, '0 分钟'],
  [59_999, '不足 1 分钟'],
  [60_000, '1 分钟'],
  [60 * MINUTE_MS, '1 小时'],
  [122 * MINUTE_MS - 1, '2 小时 1 分'],
])('words %d ms as %s', (ms, label) => {
  setInterfaceLanguage('zh-CN')
  expect(listeningLabel(ms)).toBe(label)
})

it.each([
  [0, 10],
  [12 * MINUTE_MS, 16],
  [45 * MINUTE_MS, 46],
  [45 * MINUTE_MS + 1, 60],
  [400 * MINUTE_MS, 420],
])('ends the axis for %i ms at %i minutes', (ms, top) => {
  expect(axisTopMinutes(ms)).toBe(top)
})
