import { describe, expect, it } from 'vitest'
import type { LearningPhase } from '@/learning/progress/identityState'
import { predictMemoryStep, type MemoryTier } from '@/learning/recall/memoryTier'
import type { RecallItem } from '@/learning/recall/recallItem'
import type { ReviewStatus } from '@/learning/session/sessionState'
import { numberedWord } from '@/learning/study/reads/studyWords.fixture'
import { encodePublicUuid } from '@/lib/ids/publicIds'
import { batchCounts } from './batchCounts'
import { bookLabelOf } from './bookNames'
import { countBookWords } from './bookWords'
import { learnBatchBoundaryInput, newWordSupply, recallMilestoneBook } from './closingPages'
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
    // Marked as known after it was learned.
    page('v1', true, 'committed'),
    page('v2', false, 'skipped'),
  ]
  expect(batchCounts(pages)).toEqual({
    size: 5,
    completed: 4,
    enrolled: 1,
    learnedToday: 2,
    skipped: 1,
    firstSkippedStepId: 'y1',
  })
})

it('sums up the day when there is no batch', () => {
  const day = {
    todayNewCount: 12,
    dailyNewGoal: 10,
    dueReviewCount: 0,
    reviewDueTotal: 4,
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
  const uncounted = { ...day, reviewDueTotal: undefined, batch: batchCounts([]) }
  expect(learnBatchBoundaryInput(uncounted).batchEnrolledCount, 'all of them').toBe(10)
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

describe('the words of the chosen books', () => {
  const WORDS = ['unmet', 'met', 'reviewed', 'solid', 'mastered', 'marked'] as const
  const idOf = (word: (typeof WORDS)[number]) => numberedWord(WORDS.indexOf(word)).id
  const card = (
    word: (typeof WORDS)[number],
    phase: LearningPhase,
    days: number,
    reps: number,
  ) => ({
    identity_id: idOf(word),
    phase,
    scheduled_days: days,
    reps,
  })
  const state = {
    identities: WORDS.map((word) => ({
      identity_id: idOf(word),
      written_form: word,
      authority_key: word,
    })),
    cards: [
      card('met', 'learning', 0, 1),
      card('reviewed', 'review', 4, 2),
      card('solid', 'review', 16, 3),
      card('mastered', 'review', 30, 4),
    ],
    knownIdentityIds: [idOf('mastered'), idOf('marked')],
  }
  const vocabulary = WORDS.map((word, index) => {
    const status = state.knownIdentityIds.includes(idOf(word)) ? 'mastered' : 'learned'
    return numberedWord(index, { status: word === 'unmet' ? 'pending' : status })
  })
  const counts = { pending: 1, fresh: 1, consolidating: 1, solid: 1, mastered: 2, total: 6 }

  it('are the same with the vocabulary and without it', () => {
    expect(countBookWords(state, undefined, {})).toEqual(counts)
    const saved = numberedWord(9, { status: 'learned', bookIds: [], saved: true })
    expect(countBookWords(state, [...vocabulary, saved], {})).toEqual(counts)
  })

  it('count what was just watched and answered, whether the server has it or not', () => {
    const met = [encodePublicUuid('tgt_', idOf('unmet')), encodePublicUuid('tgt_', idOf('met'))]
    expect(countBookWords(state, vocabulary, { met })).toEqual({ ...counts, pending: 0, fresh: 2 })

    const result = (
      word: (typeof WORDS)[number],
      tier: MemoryTier,
      outcome: 'passed' | 'failed',
    ) => ({
      identityId: encodePublicUuid('idn_', idOf(word)),
      stepOutcome: predictMemoryStep(tier, outcome),
    })
    const results = [
      result('met', 1, 'passed'),
      result('reviewed', 2, 'passed'),
      result('solid', 3, 'failed'),
    ]
    const after = { ...counts, fresh: 0, consolidating: 2, solid: 1 }
    expect(countBookWords(state, vocabulary, { results })).toEqual(after)
    const cards = [
      card('met', 'review', 4, 2),
      card('reviewed', 'review', 16, 3),
      card('solid', 'relearning', 0, 4),
      card('mastered', 'review', 30, 4),
    ]
    expect(countBookWords({ ...state, cards }, vocabulary, {})).toEqual(after)
  })
})

const passed = ({ wasMastered }: { wasMastered: boolean }) => ({
  stepOutcome: predictMemoryStep(wasMastered ? 4 : 3, 'passed'),
  wasMastered,
})
const bookOf = (mastered: number) => ({
  ...{ mastered, solid: 0, consolidating: 0, fresh: 0, pending: 0 },
  total: mastered,
})

it.each([
  [50, 100],
  [1000, 1100],
  [1234, 1300],
])('aims from %i mastered words at %i', (mastered, nextMilestone) => {
  const book = recallMilestoneBook([], { bookTitle: '', words: bookOf(mastered) })
  expect(book.nextMilestone).toBe(nextMilestone)
})

it('counts a word that was mastered before the round only once', () => {
  const results = [passed({ wasMastered: true }), passed({ wasMastered: false })]
  expect(recallMilestoneBook(results, { bookTitle: '', words: bookOf(6) })).toMatchObject({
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
