import { describe, expect, it } from 'vitest'
import { en } from '@/i18n/texts/en'
import { resolveLearnBatchBoundary } from './resolveLearnBatchBoundary'
import type { LearnBatchBoundaryInput } from './resolveLearnBatchBoundary'

const book = {
  bookTitle: 'N5',
  masteredCount: 1,
  solidCount: 2,
  consolidatingCount: 3,
  initialBefore: 4,
  initialAfter: 9,
  totalWords: 60,
}

const finished: LearnBatchBoundaryInput = {
  batchSize: 12,
  batchCompletedCount: 12,
  batchSkippedCount: 0,
  batchEnrolledCount: 12,
  todayNewCount: 12,
  dailyNewGoal: 10,
  dueReviewCount: 0,
  book,
}

const decide = (changes: Partial<LearnBatchBoundaryInput>) =>
  resolveLearnBatchBoundary({ ...finished, ...changes })

it.each([
  [{ todayNewCount: 19, dueReviewCount: 29 }, 'goal_complete', 'just below both thresholds'],
  [{ todayNewCount: 20 }, 'high_load', 'many new words'],
  [{ dueReviewCount: 30 }, 'high_load', 'many reviews'],
  [{ extraBatchIndex: 1, todayNewCount: 3 }, 'high_load', 'an extra batch'],
  [{ todayNewCount: 3, dailyNewGoal: 10 }, 'goal_complete', 'the batch is done, not the goal'],
  [
    { batchSkippedCount: 1, todayNewCount: 25, dueReviewCount: 40, extraBatchIndex: 2 },
    'incomplete_skipped',
    'one unwatched word outweighs everything',
  ],
] as const)('%j leads to %s: %s', (changes, kind, _why) => {
  expect(decide(changes).kind).toBe(kind)
})

describe('says and offers', () => {
  it.each([
    [
      'what was left out',
      { batchCompletedCount: 7, batchSkippedCount: 5 },
      ['本组进度未完成', '7 / 12 词已看完', '还有 5 个词没看完 · 看完片段或点“我认识”才计入进度'],
      ['resume_unwatched 回到没看完的词 action', 'replace_batch 换一组新词 soft'],
    ],
    [
      'what was left out, and reviews',
      { batchCompletedCount: 7, batchSkippedCount: 5, dueReviewCount: 4 },
      ['本组进度未完成', '7 / 12 词已看完', '还有 5 个词没看完 · 看完片段或点“我认识”才计入进度'],
      [
        'resume_unwatched 回到没看完的词 action',
        'start_review 先去复习（4 词） soft',
        'replace_batch 换一组新词',
      ],
    ],
    [
      'a pause after an extra batch',
      { extraBatchIndex: 1, todayNewCount: 3 },
      ['这组 12 个新词已收进复习', '3今日已新学', '适量留白，明天记得更牢'],
      ['extra_new 再学 5 个新词 action'],
    ],
    [
      'reviews first under a high load',
      { todayNewCount: 20, dueReviewCount: 1234, extraBatchSize: 8 },
      ['这组 12 个新词已收进复习', '20今日已新学', '待复习已有 1234 词 · 先清一轮复习明天负担更轻'],
      ['start_review 先去复习（1234 词） action', 'extra_new 还是想再学 8 个新词 ghost_text'],
    ],
    [
      'more words after a goal',
      {},
      ['今日新学已达标', '+12新词入库', '这组词都已标熟，当前没有待复习词'],
      ['extra_new 再学一组新词（+5 词） correct'],
    ],
    [
      'reviews after a goal',
      { dueReviewCount: 4 },
      ['今日新学已达标', '+12新词入库', '趁现在还有印象考一遍，明天才不容易忘'],
      ['start_review 去复习（4 词） action', 'extra_new 再学一组新词（+5 词） soft'],
    ],
  ] as const)('%s', (_, changes, texts, actions) => {
    const decision = decide(changes)
    const { heroPrefix, heroNumber, heroSuffix, heroUnit } = decision
    expect([
      decision.eyebrow,
      `${heroPrefix}${heroNumber}${heroSuffix}${heroSuffix && ' '}${heroUnit}`,
      decision.subtitle,
    ]).toEqual(texts)
    const { primaryAction, secondaryAction, tertiaryAction } = decision
    const offered = [primaryAction, secondaryAction, tertiaryAction].filter((action) => action)
    expect(offered.map((action) => Object.values(action!).join(' '))).toEqual(actions)
  })
})

it.each([
  [0, [7, 10, 6]],
  [10, [7, 10, 6]],
  [25, [7, 21, 13]],
  [30, [7, 26, 16]],
])('expects reviews after %i new words', (todayNewCount, counts) => {
  const { forecastDays } = decide({ todayNewCount, dueReviewCount: 7 })
  expect(forecastDays.map(({ count }) => count)).toEqual(counts)
})

it('hands on the forecast and the book it was given', () => {
  const forecastDays = [{ label: '今天', count: 3, highlight: true }]
  const decision = decide({ forecastDays })
  expect(decision.forecastDays).toBe(forecastDays)
  expect(decision.book).toBe(book)
})

it('says only texts that the interface can translate', () => {
  const unknown = new Set<string>()
  for (const batchSkippedCount of [0, 1]) {
    for (const extraBatchIndex of [0, 1]) {
      for (const dueReviewCount of [0, 1]) {
        const input = { ...finished, batchSkippedCount, extraBatchIndex, dueReviewCount }
        resolveLearnBatchBoundary(input, (text) => {
          if (!Object.hasOwn(en, text)) unknown.add(text)
          return text
        })
      }
    }
  }
  expect([...unknown]).toEqual([])
})
