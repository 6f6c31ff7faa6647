import { expect, it } from 'vitest'
import { predictMemoryStep } from '@/learning/recall/memoryTier'
import type { RecallItem } from '@/learning/recall/recallItem'
import type { ReviewStatus } from '@/learning/session/sessionState'
import { numberedWord } from '@/learning/study/reads/studyWords.fixture'
import { encodePublicUuid } from '@/lib/ids/publicIds'
import { batchCounts } from './batchCounts'
import { bookLabelOf } from './bookNames'
import {
  latestProgress,
  learnBatchBoundaryInput,
  newWordSupply,
  recallMilestoneBook,
} from './closingPages'
import { reviewCounts } from './reviewCounts'

it.each([
  { reviewCap: 20, effectiveReviewTarget: 9, nextReviewLimit: 7 },
  { reviewCap: 5, effectiveReviewTarget: 5, nextReviewLimit: 3 },
  { reviewCap: 2, effectiveReviewTarget: 2, nextReviewLimit: 2 },
  { reviewCap: null, effectiveReviewTarget: 9, nextReviewLimit: null },
])(
  'limits the next round to $nextReviewLimit under a cap of $reviewCap',
  ({ reviewCap, ...counts }) => {
    const found = reviewCounts({ reviewedTodayIds: ['a', 'b'], available: 7, reviewCap })
    expect(found).toEqual({ reviewDone: 2, reviewDueTotal: 9, ...counts })
  },
)

it('counts a word that was answered wrongly in this round as open again', () => {
  const items = ['a', 'd', 'c'].map(
    (identityId) => ({ card: { identity: { identityId } } }) as RecallItem,
  )
  const responses = [true, false].map((recalled) => ({ recalled, at: '' }))
  expect(
    reviewCounts({
      reviewedTodayIds: ['a', 'd'],
      available: 5,
      reviewCap: 20,
      session: { items, responses },
    }),
  ).toMatchObject({ reviewDone: 1, reviewDueTotal: 5 })
})

it('counts a word that was missed in an earlier round once, as open', () => {
  const counts = { reviewedTodayIds: ['a', 'b'], available: 7, missedTodayIds: ['b'] }
  expect(reviewCounts({ ...counts, reviewCap: 20 })).toMatchObject({
    reviewDone: 1,
    reviewDueTotal: 8,
  })
})

it('counts a batch by its words, and finds the first that is unfinished', () => {
  const page = (
    stepId: string,
    watchedToEnd = false,
    reviewStatus: ReviewStatus = 'unreviewed',
  ) => ({
    step: { stepId, target: { targetId: stepId[0]! } },
    watchedToEnd,
    reviewStatus,
  })
  const pages = [
    page('x1'),
    page('x2', true),
    page('y1'),
    page('y2'),
    page('z1', false, 'skipped'),
    page('w1', true, 'skipped'),
  ]
  expect(batchCounts(pages)).toEqual({
    size: 4,
    completed: 3,
    enrolled: 1,
    skipped: 1,
    firstSkippedStepId: 'y1',
  })
})

it('sums up the day when there is no batch', () => {
  const day = {
    todayNewCount: 12,
    dailyNewGoal: 10,
    dueReviewCount: 4,
    extraBatchIndex: 0,
    bookTitle: '',
  }
  expect(learnBatchBoundaryInput({ ...day, batch: batchCounts([]) })).toMatchObject({
    batchSize: 10,
    batchCompletedCount: 10,
    batchEnrolledCount: 4,
    book: { initialBefore: 8, initialAfter: 12, totalWords: 52, isTotalKnown: false },
    forecastDays: undefined,
  })
  const words = { total: 181, mastered: 0, learning: 12, pending: 169, percent: 0 }
  expect(learnBatchBoundaryInput({ ...day, words, batch: batchCounts([]) }).book).toMatchObject({
    initialAfter: 12,
    totalWords: 181,
  })
  const memory = { mastered: 0, solid: 0, consolidating: 9, fresh: 4 }
  const withOther = { ...day, words, growth: { memory, forecast: [] }, batch: batchCounts([]) }
  expect(learnBatchBoundaryInput(withOther).book, 'one of another book').toMatchObject({
    consolidatingCount: 8,
    initialBefore: 0,
    initialAfter: 4,
  })
  const outOfWords = { ...day, todayNewCount: 3, batch: batchCounts([]) }
  expect(learnBatchBoundaryInput(outOfWords).batchSize, 'not the goal').toBe(3)
})

it.each([
  { pending: 0, unwatched: 0, left: 'book ended' },
  { pending: 3, unwatched: 3, left: 'none for now' },
  { pending: 9, unwatched: 3, left: 'available' },
  { pending: 9, unwatched: 3, outOfNewWords: true, left: 'none for now' },
  { pending: undefined, unwatched: 3, left: 'available' },
])('finds new words $left for $pending pending and $unwatched unwatched', ({ left, ...counts }) => {
  expect(newWordSupply(counts)).toBe(left)
})

it('counts the words of a batch of which the vocabulary has not heard yet', () => {
  const statuses = ['learned', 'learned', 'pending', 'pending'] as const
  const vocabulary = statuses.map((status, index) => numberedWord(index, { status }))
  const met = vocabulary.slice(1).map(({ id }) => encodePublicUuid('tgt_', id))
  expect(latestProgress(vocabulary, met)).toMatchObject({ learning: 4, pending: 0 })
  expect(latestProgress(vocabulary, met.slice(0, 2))).toMatchObject({ learning: 3, pending: 1 })
})

const passed = ({ wasMastered }: { wasMastered: boolean }) => ({
  stepOutcome: predictMemoryStep(wasMastered ? 4 : 3, 'passed'),
  wasMastered,
})

it.each([
  [49, 100],
  [999, 1100],
  [1233, 1300],
])('aims from %i mastered words and one more at %i', (mastered, nextMilestone) => {
  const growth = { memory: { mastered, solid: 0, consolidating: 0, fresh: 0 }, forecast: [] }
  const book = recallMilestoneBook([passed({ wasMastered: false })], {
    bookTitle: '',
    growth,
  })
  expect(book.nextMilestone).toBe(nextMilestone)
})

it('counts a word that was mastered before the round only once', () => {
  const growth = { memory: { mastered: 5, solid: 1, consolidating: 0, fresh: 0 }, forecast: [] }
  const results = [passed({ wasMastered: true }), passed({ wasMastered: false })]
  expect(recallMilestoneBook(results, { bookTitle: '', growth })).toMatchObject({
    masteredBefore: 5,
    masteredAfter: 6,
  })
})

it.each([
  [['jlpt n4 核心词'], expect.stringContaining('N4')],
  [['一二三四五六七八九'], '一二三四五六七八'],
  [['一二三四五六七🐈'], '一二三四五六七'],
  [['Hello and goodbye'], 'Hello'],
  [['One', 'Two'], undefined],
])('labels the books %j', (titles, label) => {
  expect(bookLabelOf(titles.map((title) => ({ id: title, title })))).toEqual(label)
})
