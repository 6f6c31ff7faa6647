import { expect, it } from 'vitest'
import { readLine } from './readLine.ts'
import { rubyOf } from './ruby.ts'

it.each([
  { marked: '行って', word: '行く', reading: 'いって', why: 'the one verb in く that doubles' },
  { marked: '泳いだ', word: '泳ぐ', reading: 'およいだ', why: 'a voiced ending' },
  { marked: '買わない', word: '買う', reading: 'かわない', why: 'う becomes わ' },
  { marked: '来ない', word: '来る', reading: 'こない', why: 'the kanji changes its reading' },
  { marked: '帰ります', word: '帰る', reading: 'かえります', why: 'godan, though it ends in える' },
  { marked: 'なかった', word: 'ある', reading: 'なかった', why: 'ない is its negative' },
  { marked: 'よかった', word: 'いい', reading: 'よかった', why: 'borrowed forms' },
  { marked: '休み', word: '休み', reading: 'やすみ', why: 'the noun before the stem of a verb' },
  { marked: '何[なん]', word: '何', reading: 'なん', why: 'the homograph that is named' },
])('reads $marked as a form of $word: $why', ({ marked, word, reading }) => {
  expect(readLine(marked).sentences.flat(2)).toMatchObject([{ reading, lexeme: { word } }])
})

it.each(['猫が 吠えます。', '飲みます[3]', '猫[いぬ]'])('refuses %s', (marked) => {
  expect(() => readLine(marked)).toThrow('The dictionary lacks')
})

it('puts a reading above the kanji alone', () => {
  expect(rubyOf('間に合う', 'まにあう')).toEqual([
    { base: '間', reading: 'ま' },
    { base: 'に' },
    { base: '合', reading: 'あ' },
    { base: 'う' },
  ])
})
