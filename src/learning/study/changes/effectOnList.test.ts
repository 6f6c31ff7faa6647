/*
 * Checks when loaded pages may be patched in place, and how queued changes are merged. Each row of
 * the table feeds one changed word to effectOnList, against the first page of a longer list; a row
 * may replace the page's `next` to pose as the end of that list.
 */
import { expect, it } from 'vitest'
import type { StudyChange } from '@/lib/replica/studyChanges'
import { selectStudyPage } from '../reads/selectStudyPage'
import { numberedWord, snapshotOf } from '../reads/studyWords.fixture'
import { studyIdentity } from '../studyIdentity'
import { effectOnList } from './effectOnList'
import { mergeStudyChange } from './mergeStudyChange'

const learned = { status: 'learned' } as const
// The first page of the learned words shows 10, 12, … 128, and another one follows.
const snapshot = snapshotOf(
  Array.from({ length: 70 }, (_, at) => numberedWord(10 + at * 2, learned)),
)
/**
 * The 70 words run from 10 to 148. With 128 as the last one shown, 130 to 148 are left for the
 * next page.
 */
const page = selectStudyPage(snapshot, learned)

it.each([
  {
    effect: 'patch',
    why: 'a shown word stays',
    word: numberedWord(12, { ...learned, saved: true }),
  },
  { effect: 'refresh', why: 'a shown word leaves', word: numberedWord(12, { status: 'mastered' }) },
  {
    effect: 'refresh',
    why: 'a shown word is respelled',
    word: numberedWord(12, { ...learned, word: 'あ' }),
  },
  { effect: 'refresh', why: 'a word joins between two', word: numberedWord(13, learned) },
  { effect: 'refresh', why: 'a word joins at the very top', word: numberedWord(1, learned) },
  { effect: 'patch', why: 'a word joins a later page', word: numberedWord(131, learned) },
  {
    effect: 'refresh',
    why: 'a word joins at the very end',
    word: numberedWord(131, learned),
    next: null,
  },
  {
    effect: 'patch',
    why: 'only the totals may change',
    word: numberedWord(13, { status: 'mastered' }),
  },
  {
    effect: 'none',
    why: 'the word is in no book',
    word: numberedWord(13, { ...learned, bookIds: [] }),
  },
])('is $effect when $why', ({ effect, word, next = page.next }) => {
  // The default for `next` applies only to undefined, so the row with null really tests a last
  // page. That is why 131 gives 'patch' with a following page and 'refresh' without one.
  const changes = { ids: new Set([studyIdentity(word.id)]), words: [word], ofSaves: false }
  expect(effectOnList([{ ...page, next }], learned, changes)).toBe(effect)
})

it('gathers changes of one kind, and stops naming words when they are too many', () => {
  const change = (from: number, to: number, kind: StudyChange['kind'] = 'state') => ({
    kind,
    identityIds: Array.from({ length: to - from }, (_, at) => String(from + at)),
  })
  const queue = [change(0, 100), change(50, 150), change(0, 1, 'saved')].reduce(
    mergeStudyChange,
    [],
  )
  // 0–99 and 50–149 overlap, which leaves 150 distinct ids for 'state'. The 'saved' change keeps
  // its own entry.
  expect(queue.map(({ identityIds }) => identityIds?.length)).toEqual([150, 1])
  // Another 60 ids make 210, which is over the limit, so the entry turns into 'scope' and drops
  // its ids.
  expect(mergeStudyChange(queue, change(150, 210))[0]).toMatchObject({
    kind: 'scope',
    identityIds: undefined,
  })
})
