/*
 * Checks what restoring and decoding refuse or drop, then runs the action against the real
 * key-value store.
 */
import { expect, it } from 'vitest'
import { keyValue } from '@/platform/key-value'
import { editKanaChartPreferences, kanaChartPreferences } from './kanaChartPreferences'
import { decodeKanaChartEdit, restoreKanaPreferences } from './kanaPreferences'

// All of these are valid JSON, so it is the check for a record that throws and not the parser.
it.each(['null', '[]', '3', '"text"'])('refuses the stored text %s', (text) => {
  expect(() => restoreKanaPreferences(text)).toThrow('Invalid kana preferences')
})

it('keeps what makes sense of a stored record', () => {
  // Dropped are a katakana key, a key of three kana, a negative count and a fraction. The two
  // switches fall back to their defaults, and comparing text also pins the order of the fields.
  const clicks = { ア: 1, あいう: 1, い: -1, う: 2.5, きゃ: 1, あ: 3 }
  const restored = restoreKanaPreferences(
    JSON.stringify({ clicks, showStrokes: null, showKatakana: 1, more: 1 }),
  )
  expect(JSON.stringify(restored)).toBe(
    '{"showKatakana":false,"showStrokes":true,"clicks":{"きゃ":1,"あ":3}}',
  )
})

it.each([
  { kind: 'click', kana: 'ア' },
  { kind: 'click' },
  { kind: 'strokes', value: 'yes' },
  null,
])('refuses the edit %j', (edit) => {
  expect(() => decodeKanaChartEdit(edit)).toThrow('Invalid kana chart edit.')
})

it('takes over the record of earlier versions, and counts a tap once however often it is committed', async () => {
  await keyValue.setItem('mivelo:kana-chart:v1', '{"showKatakana":true,"clicks":{"あ":3}}')
  // Prepared once and committed twice, so the count goes from 3 to 4 and not to 5. The edit of the
  // strokes runs alongside the first commit, and both have to survive.
  const tap = editKanaChartPreferences.prepare({ kind: 'click', kana: 'あ' })
  await Promise.all([
    tap.commit(),
    editKanaChartPreferences.prepare({ kind: 'strokes', value: false }).commit(),
  ])
  await tap.commit()
  expect(await kanaChartPreferences.refresh()).toEqual({
    showKatakana: true,
    showStrokes: false,
    clicks: { あ: 4 },
  })
  // The old entry is gone once its record has been taken over.
  expect(await keyValue.getItem('mivelo:kana-chart:v1')).toBeNull()
})
