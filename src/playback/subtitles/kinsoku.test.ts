/*
 * Checks how items are grouped for line breaks and how a text is classed as closing or opening.
 * Each row of the first table is split at its spaces into items, and the groups that come back are
 * joined again, so one string in `lines` stands for one unbreakable group.
 */
import { expect, it } from 'vitest'
import { groupKinsokuItems, isKinsokuNoLineEnd, isKinsokuNoLineStart } from './kinsoku'

it.each([
  { items: '「 本 」 。 と', lines: ['「本」。', 'と'], why: 'brackets hold what they enclose' },
  { items: '。 と', lines: ['。', 'と'], why: 'nothing comes before the first item' },
  { items: '（ 「 本 」 ） が', lines: ['（「本」）', 'が'], why: 'brackets stand in brackets' },
  { items: 'ス ー パ ッ ク', lines: ['スー', 'パッ', 'ク'], why: 'small kana follow others' },
  { items: '本 」 「 茶', lines: ['本」', '「茶'], why: 'one bracket closes before another opens' },
  { items: '「 」 本', lines: ['「」', '本'], why: 'an empty bracket is closed' },
])('breaks $items into $lines: $why', ({ items, lines }) => {
  const groups = groupKinsokuItems(items.split(' '), (item) => item)
  expect(groups.map((group) => group.join(''))).toEqual(lines)
})

it.each([
  ['」 。', true, false],
  ['。と', false, false],
  ['「', false, true],
  ['"', true, false],
  [']', false, false],
  [' ', false, false],
])('%o closes: %s, opens: %s', (text, closes, opens) => {
  // The no-line-start test comes first because it means "closes". A text counts only if all its
  // characters are in the set: '」 。' passes since whitespace is dropped, '。と' fails.
  expect([isKinsokuNoLineStart(text), isKinsokuNoLineEnd(text)]).toEqual([closes, opens])
})
