/*
 * Exercises the lists, their paging and the claims laid over them, on small snapshots built from
 * numbered words. The first two tests share one set of words and check what a query lists and what
 * its progress counts. The paging test changes the list between two reads, as a sync might. The
 * last one feeds withClaims single rows of manual_mastery and checks the word that results.
 */
import { expect, it } from 'vitest'
import { publicWordbook } from '@/lib/ids/publicIds'
import { selectStudyPage } from './selectStudyPage'
import { withClaims } from './studyClaims'
import type { StudyPageQuery } from './StudyPage'
import type { StudyWord } from './StudySnapshot'
import { numberedWord, SAMPLE_BOOK, snapshotOf } from './studyWords.fixture'

/**
 * The numbers expected below are positions in this array.
 */
const words = [
  numberedWord(0, { reading: 'ねこ', meaning: 'Cat' }),
  numberedWord(1, { status: 'learned', today: 'study', reviewDueAt: '2026-05-03T00:00:00Z' }),
  numberedWord(2, { status: 'learned', reviewedToday: true, reviewDueAt: '2026-05-02T12:00:00Z' }),
  numberedWord(3, { status: 'mastered', saved: true, bookIds: ['other'], meaning: '経済' }),
  numberedWord(4, { saved: true, bookIds: [], reviewDueAt: '2026-05-01T00:00:00Z' }),
  numberedWord(5, { status: 'learned', today: 'study', bookIds: [] }),
]

// "review" lists word 2 but not word 1, so the snapshot's asOf lies between their due times; word
// 4 is due but in no book. For "today", the group "second" overrides the day "study", which is why
// word 2 is found and not word 1.
it.each<[StudyPageQuery, number[]]>([
  [{}, [0, 1, 2, 3]],
  [{ kind: 'book', bookId: publicWordbook(SAMPLE_BOOK) }, [0, 1, 2]],
  [{ kind: 'book' }, []],
  [{ kind: 'review' }, [2]],
  [{ kind: 'today' }, [1, 2]],
  [{ kind: 'today', group: 'second', day: 'study' }, [2]],
  [{ kind: 'notebook', group: 'first' }, [4]],
  [{ kind: 'notebook', sourceId: 'other' }, [3]],
  [{ kind: 'dictionary', dueOnly: true }, [2, 4]],
  [{ status: 'learned', day: 'study' }, [1]],
  [{ search: 'ネコ' }, [0]],
  [{ search: '經濟' }, [3]],
  [{ search: ' ｃａ' }, [0]],
])('lists for %j the words %j', (query, numbers) => {
  expect(selectStudyPage(snapshotOf(words), query).words).toEqual(numbers.map((at) => words[at]))
})

it('counts the progress of the whole list, whatever it is narrowed to', () => {
  // Words 1, 2 and 3 are in a book and one of them is mastered: 1000 / 3 rounds to 333, which
  // gives 33.3. The status narrows the total to 2 but leaves the progress alone.
  expect(selectStudyPage(snapshotOf(words.slice(1)), { status: 'learned' })).toMatchObject({
    total: 2,
    progress: { total: 3, mastered: 1, learning: 2, pending: 0, percent: 33.3 },
  })
})

it('pages by words, wherever they stand by then', () => {
  // With 60 words a page, 130 words make pages of 60, 60 and 10.
  const all = Array.from({ length: 130 }, (_, number) => numberedWord(number))
  const first = selectStudyPage(snapshotOf(all), {})
  // Five words have left the front, so word 59 now stands at 54 and the page starts at 55, which
  // is still word 60.
  const second = selectStudyPage(snapshotOf(all.slice(5)), {}, first.next)
  const third = selectStudyPage(snapshotOf(all), {}, second.next)
  expect([first, second, third].flatMap((page) => page.words)).toEqual(all)
  expect([first.previous, third.next, third.words.length]).toEqual([null, null, 10])
  expect(selectStudyPage(snapshotOf(all.slice(5)), {}, second.previous).words).toEqual(
    all.slice(5, 60),
  )
  // Word 60 is gone and nothing is left before its place, so the first page is returned instead of
  // an empty one.
  expect(selectStudyPage(snapshotOf(all.slice(61)), {}, second.previous).words[0]).toBe(all[61])

  // When the anchor's own word is missing, its place is the number of words that sort before it,
  // so no neighbour is skipped or repeated.
  const without = (gone: number) => snapshotOf(all.filter((word) => word !== all[gone]))
  expect(selectStudyPage(without(59), {}, first.next).words).toEqual(second.words)
  expect(selectStudyPage(without(60), {}, second.previous).words).toEqual(first.words)
})

const due = '2026-05-09T00:00:00Z'
const scheduled = { status: 'mastered', automatic: true, reviewDueAt: due } as const
const marked = { status: 'mastered', manual: true } as const

// The columns are the word, the row's mastered and progress_override, and the expected fields. The
// last two rows differ only in reviewedToday, which turns "pending" into "learned" once the manual
// mark is taken away.
it.each<[Partial<StudyWord>, number, string | null, Partial<StudyWord>]>([
  [{ reviewDueAt: due }, 1, null, { status: 'mastered', manual: true, reviewDueAt: null }],
  [scheduled, 0, 'pending', { status: 'pending', automatic: false, reviewDueAt: null }],
  [scheduled, 0, 'learned', { status: 'learned', reviewDueAt: due }],
  [scheduled, 0, null, { status: 'mastered' }],
  [marked, 0, null, { status: 'pending', manual: false }],
  [{ ...marked, reviewedToday: true }, 0, null, { status: 'learned' }],
])('a word %j claimed as %i, %s is %j', (word, mastered, progress_override, expected) => {
  const opData = { identity_id: numberedWord(1).id, mastered, progress_override }
  const rows = [{ table: 'manual_mastery', op: 'PUT', id: 'row', opData } as const]
  expect(withClaims([numberedWord(1, word)], rows)[0]).toMatchObject(expected)
})
