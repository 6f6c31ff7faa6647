import { expect, it } from 'vitest'
import { withoutHalfSyllable } from './withoutHalfSyllable'

it.each([
  ['ねk', 'ね', 'on the way to ねこ'],
  ['とうｋｙ', 'とう', 'in full width, as computers show it'],
  ['日本g', '日本', 'after what is converted already'],
  ['k', 'k', 'the first letter may begin a word in Latin letters'],
  ['ねこcat', 'ねこcat', 'a word of its own'],
  ['日本N5', '日本N5', 'a level'],
])('searches for %s as %s: %s', (typed, text) => {
  expect(withoutHalfSyllable(typed)).toBe(text)
})
