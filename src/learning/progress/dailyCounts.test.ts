/*
 * Checks the daily counts with fixed times in one time zone, mixing valid rows with repeated,
 * broken and out-of-day ones.
 */
import { expect, it } from 'vitest'
import { dailyReviewCount, dailyWordCount, learningDayActivity } from './dailyCounts'

const ZONE = 'Asia/Shanghai'
const NOW = '2024-05-01T12:00:00Z'
const YESTERDAY = '2024-04-30T12:00:00Z'
/**
 * In Shanghai, eight hours ahead of UTC, this is 03:59 on 2 May, yet it still has to count for the
 * learning day of 1 May.
 */
const LATE_TONIGHT = '2024-05-01T19:59:00Z'

const row = (identity_id: string, reviewed_at: string, fact?: string) => ({
  identity_id,
  reviewed_at,
  fact,
})

it('counts a word on the day it was first met, and skips broken rows', () => {
  const rows = [
    row('old', NOW),
    row('old', YESTERDAY),
    row('late', LATE_TONIGHT),
    row('again', NOW),
    row('again', LATE_TONIGHT),
    row('', NOW),
    row('broken', 'soon'),
  ]
  // "late" and "again" make the two. "old" was already met yesterday, and the rows without a word
  // or a readable time are dropped.
  expect(dailyWordCount(rows, ZONE, NOW)).toEqual({ day: '2024-05-01', count: 2 })
})

it('counts each word recalled today once', () => {
  const rows = [
    row('plain', NOW),
    row('failed', NOW, 'recall_fail'),
    row('passed', LATE_TONIGHT, 'recall_pass'),
    row('failed', LATE_TONIGHT, 'recall_pass'),
    row('watched', NOW, 'advance_no_question'),
    row('old', YESTERDAY),
    row('broken', ''),
    row('', NOW),
  ]
  // A row without a fact counts as a recall, "failed" counts once despite two rows, and "watched"
  // was no recall.
  expect(dailyReviewCount(rows, ZONE, NOW)).toEqual({
    day: '2024-05-01',
    count: 3,
    reviewedIds: ['plain', 'failed', 'passed'],
  })
})

it('tells words studied for the first time from those met again', () => {
  const fact = (identityId: string, more: object = {}) => ({
    identityId,
    fact: 'recall_pass',
    reviewedAt: NOW,
    reps: 1,
    ...more,
  })
  const watched = { fact: 'advance_no_question', lastReviewAt: NOW }
  const { studied, reviewed } = learningDayActivity(
    [
      fact('first'),
      fact('second', { reps: 2, fact: 'recall_fail' }),
      fact('watched', watched),
      fact('superseded', { ...watched, lastReviewAt: LATE_TONIGHT }),
      fact('marked', { fact: 'confirm_target_known' }),
      fact('unscheduled', { reps: 0 }),
      fact('old', { reviewedAt: YESTERDAY }),
    ],
    ZONE,
    NOW,
  )
  // "superseded" is left out because its last review is a later one, "unscheduled" because its
  // `reps` is 0.
  expect([[...studied], [...reviewed]]).toEqual([['first', 'watched'], ['second']])
})
