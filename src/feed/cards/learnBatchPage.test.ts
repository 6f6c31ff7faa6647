import { expect, it } from 'vitest'
import { batchInput } from './cards.fixture'
import { learnBatchPage, type LearnBatchPageInput } from './learnBatchPage'

const say = (text: string, { count = 0 } = {}) => text.replace('{{count}}', String(count))

it.each<[string, Partial<LearnBatchPageInput>, object]>([
  [
    'counts the day when its goal is reached',
    { batchSize: 3, todayNewCount: 10, dueReviewCount: 0 },
    { celebrate: true, heroNumber: 10, primaryAction: { id: 'extra_new' } },
  ],
  [
    'congratulates on no goal that was raised or that the book has no words for',
    { batchSize: 6, todayNewCount: 6 },
    {
      celebrate: false,
      eyebrow: '这组 6 个新词已收进复习',
      heroPrefix: '',
      heroNumber: 6,
      entryFeedback: { sound: 'next', haptic: 'selection' },
    },
  ],
  [
    'congratulates on no words where none are wanted',
    { batchSize: 0, todayNewCount: 0, dailyNewGoal: 0 },
    { celebrate: false, eyebrow: '暂时没有更多内容', primaryAction: { id: 'start_review' } },
  ],
  [
    'leads to other books when this one has ended',
    { batchSize: 0, todayNewCount: 0, dueReviewCount: 0, newWords: 'book ended' },
    {
      celebrate: false,
      eyebrow: '暂时没有更多内容',
      subtitle: '当前词书内容已全部学过。',
      primaryAction: { id: 'choose_books' },
    },
  ],
  [
    'offers no other words when all of them stand in the feed',
    { batchSkippedCount: 2, dueReviewCount: 0, newWords: 'none for now' },
    { primaryAction: { id: 'resume_unwatched' }, secondaryAction: { id: 'choose_books' } },
  ],
  [
    "doesn't say that nothing waits before it is known",
    { dueReviewCount: 0, reviewsKnown: false },
    { subtitle: '适量留白，明天记得更牢' },
  ],
  [
    'promises no more reviews than the next round has',
    { dueReviewCount: 10, reviewLimit: 7 },
    { primaryAction: { id: 'start_review', label: '去复习（7 词）' } },
  ],
  [
    'calls watched words no known ones',
    { batchSize: 3, todayNewCount: 10, dueReviewCount: 0 },
    { subtitle: '当前没有待复习的词' },
  ],
])('%s', (_, part, page) => {
  expect(learnBatchPage({ ...batchInput({}), ...part }, say)).toMatchObject(page)
})
