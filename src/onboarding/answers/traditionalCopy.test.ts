/*
 * Checks `inTraditional` on four short texts, comparing the whole result, so whatever must stay as
 * it was is checked along with what changes.
 */
import { expect, it } from 'vitest'
import { inTraditional } from './traditionalCopy'

it.each([
  ['每天 15 个词', '每天 15 個單字', 'a number'],
  ['「早上好，天气真好啊。」', '「早安，天氣真好啊。」', 'a text in quotation marks'],
  ['点一下「学校」，看真实用法', '點一下「学校」，看真實用法', 'a Japanese word, which stays'],
  ['黄昏时分 · 原声 1/3', '黃昏時分 · 原聲 1/3', 'two texts with a dot between'],
])('writes %s as %s: %s', (simplified, traditional) => {
  expect(inTraditional(simplified)).toBe(traditional)
})
