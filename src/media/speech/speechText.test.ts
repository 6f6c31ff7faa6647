/*
 * Pins down which form of a word is spoken: first the string that the device's engine reads, then
 * the request that `spokenTarget` builds once dashes have become pauses.
 */
import { expect, it } from 'vitest'
import { speechText, spokenTarget } from './speechText'

it.each([
  { text: '今日', reading: 'きょう', spoken: 'きょう' },
  { text: '今日', reading: '', spoken: '今日' },
  { text: 'Ｔシャツ', reading: 'tしゃつ', spoken: 'Ｔシャツ' },
])('reads $text, $reading as $spoken', ({ text, reading, spoken }) => {
  // An empty reading falls back to the text, and so does 'tしゃつ', because its reading holds a Latin
  // letter.
  expect(speechText({ text, reading })).toBe(spoken)
})

it.each([
  { text: 'これ', reading: 'これ', spoken: ['これ', 'これ'] },
  { text: '〜から', reading: '～から', spoken: ['から', 'から'] },
  { text: '〜から〜まで', reading: 'から 〜、まで', spoken: ['から、まで', 'から、まで'] },
  { text: '〜は〜ですか〜？', reading: 'は〜ですか〜？', spoken: ['は、ですか？', 'は、ですか？'] },
  { text: 'OK', reading: 'OK', spoken: ['OK', 'OK'] },
  { text: '〜OK', reading: 'OK', spoken: undefined },
  { text: '〜から', reading: '〜', spoken: undefined },
  { text: 'これ', reading: '', spoken: undefined },
])('speaks $text, $reading as $spoken', ({ text, reading, spoken }) => {
  // A row whose `spoken` is undefined expects no request: '〜OK' has no Japanese script, and the
  // reading '〜' is empty once its pause is trimmed.
  const request = spoken && { text: spoken[0], reading: spoken[1], language: 'ja-JP' }
  expect(spokenTarget({ text, reading })).toEqual(request)
})

it('prefers the pronunciation of a term', () => {
  const pronunciation = { text: 'は', reading: 'わ' }
  const spoken = spokenTarget({ text: '〜は', reading: 'は', pronunciation })
  expect(spoken).toEqual({ ...pronunciation, language: 'ja-JP' })
  expect(spokenTarget()).toBeUndefined()
})
