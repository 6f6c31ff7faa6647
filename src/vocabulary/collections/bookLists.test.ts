/*
 * Checks how bookLists orders and filters books, and when isChoiceChanged sees a difference, on
 * small handmade lists.
 */
import { expect, it } from 'vitest'
import { bookLists, isChoiceChanged, type BookView } from './bookLists'

/**
 * Exactly as many as categoryChipMinBooks asks for, in an order that the sort has to change.
 */
const SEVEN = [
  'Travel',
  'JLPT N1',
  'JLPT grammar',
  'n5 verbs',
  'Kitchen',
  'JLPT N3',
  'Animals',
].map((title) => ({ id: title, title }))
/**
 * Neither may appear among the presets, even with N4 in a title, and the auto one is left out of
 * the personal list too.
 */
const OTHERS = [
  { id: 'own', title: 'N4 of my own', personal: true },
  { id: 'auto', title: 'Saved', personal: true, auto: true },
]
const titles = (books: typeof SEVEN, view: Partial<BookView>) =>
  bookLists([...books, ...OTHERS], {
    segment: 'preset',
    search: '',
    category: 'all',
    ...view,
  }).visible.map(({ title }) => title)

// Ranks are (6 - level) * 10: n5 gives 10, N3 gives 30 and N1 gives 50. The four without a level
// share 100 and go by title. The last row shows that a category has no effect on personal books.
it.each<[Partial<BookView>, string[]]>([
  [{}, ['n5 verbs', 'JLPT N3', 'JLPT N1', 'Animals', 'JLPT grammar', 'Kitchen', 'Travel']],
  [{ search: ' n3 ' }, ['JLPT N3']],
  [{ category: '其他' }, ['Animals', 'Kitchen', 'Travel']],
  [{ segment: 'personal', category: '其他' }, ['N4 of my own']],
])('lists for %o', (view, expected) => {
  expect(titles(SEVEN, view)).toEqual(expected)
})

it('lets no category filter where there are too few books for its chips', () => {
  // Six books are one short of the seven needed, so the category is ignored and the JLPT titles
  // stay in.
  expect(titles(SEVEN.slice(1), { category: '其他' })).toHaveLength(6)
})

it.each([
  { selected: ['b', 'a'], changed: false },
  { selected: ['a'], changed: true },
  { selected: ['a', 'c'], changed: true },
])('takes $selected for a change from a and b: $changed', ({ selected, changed }) => {
  expect(isChoiceChanged(selected, ['a', 'b'])).toBe(changed)
})
