/*
 * Checks the colour of a day, the snapshot built from a payload, and the overlay that adds unsent
 * lessons and events to a payload. The tests change single fields of one base payload, so most
 * expected numbers are its values plus what the test adds. The day boundary matters throughout: in
 * this payload's time zone a learning day begins at 19:00 UTC, which is 04:00 in Tokyo.
 */
import { describe, expect, it } from 'vitest'
import type { LearningResolution } from '@/learning/progress/learningEvents'
import { toLearningGrowthSnapshot } from './buildLearningGrowthSnapshot'
import { NO_COUNTS } from './dayCounts'
import { intensityForDay } from './intensityForDay'
import type { LearningGrowthPayload } from './LearningGrowthPayload'
import { projectPendingGrowthOverlay } from './projectPendingGrowthOverlay'

/**
 * The memory counts add up to 10 words. lessons30d is left out so that the snapshot has to sum it
 * from the days.
 */
const payload = (change: Partial<LearningGrowthPayload> = {}): LearningGrowthPayload => ({
  today: '2026-09-09', // a Wednesday
  timeZone: 'Asia/Tokyo',
  nextRefreshAt: '2026-09-09T19:00:00Z',
  memory: { mastered: 1, solid: 2, consolidating: 3, fresh: 4 },
  listeningTotalMs: 1000,
  completedLessons: 2,
  watchedClips: 5,
  activeDaysAll: [],
  dailyFacts: [],
  forecastByDay: {},
  ...change,
})

// The cases sit on the borders: 2400 ms score exactly 0.01 and stay blank, 7 new words score 3.15,
// 28 minutes score 7 and 52 minutes score 13.
it.each([
  [{ studyMs: 2400 }, 0],
  [{ studyMs: 2401 }, 1],
  [{ reviewedWords: 1 }, 1],
  [{ completedGoal: true }, 1],
  [{ completedLessons: 1 }, 2],
  [{ newWords: 7 }, 2],
  [{ studyMs: 28 * 60_000 }, 3],
  [{ studyMs: 52 * 60_000 }, 4],
])('colours a day of %o with intensity %i', (day, intensity) => {
  expect(intensityForDay({ ...NO_COUNTS, ...day })).toBe(intensity)
})

describe('the snapshot', () => {
  it('lays out twelve weeks from Sunday, and counts nothing after today', () => {
    // 2025-01-01 lies before the heat map, 2026-08-10 one day before the last thirty, and
    // 2026-09-10 after today.
    const growth = toLearningGrowthSnapshot(
      payload({
        activeDaysAll: ['2025-01-01', '2026-08-10', '2026-09-08', '2026-09-10'],
        dailyFacts: [
          { day: '2026-08-10', completedLessons: 4 },
          { day: '2026-08-11', studyMs: 60_000, completedLessons: 1, newWords: -3 },
          { day: '2026-09-10', studyMs: 99_000, newWords: 9 },
        ],
      }),
    )
    expect(growth.heatmapWeeks.map((week) => week.length)).toEqual(Array(12).fill(7))
    expect(growth.heatmapWeeks[0]![0]!.day).toBe('2026-06-21')
    const lastWeek = growth.heatmapWeeks[11]!.map(({ future, intensity }) =>
      future ? `later ${intensity}` : intensity,
    )
    // Sunday to Saturday: Tuesday the 8th is active through its goal alone, and Wednesday is
    // today.
    expect(lastWeek).toEqual([0, 0, 1, 0, 'later 0', 'later 0', 'later 0'])
    // 08-10, 08-11 and 09-08 are active in the heat map, and 2025-01-01 makes four in total. The 4
    // lessons of 08-10 miss the thirty days, which leaves 1, and the -3 words count as none.
    expect(growth).toMatchObject({
      heatmapActiveDays: 3,
      heatmapTotalMs: 60_000,
      activeDaysTotal: 4,
      activeDays30d: 2,
      lessons30d: 1,
      vocabAdded30d: 0,
    })
  })

  // In the second case more words are new than are tracked, so the start is held at 0 and the end
  // rises above 10.
  it.each([
    { added: 4, first: 6, last: 10 },
    { added: 30, first: 0, last: 30 },
  ])('trends from $first to $last when $added of 10 words are new', ({ added, first, last }) => {
    const { vocabTrend } = toLearningGrowthSnapshot(
      payload({ dailyFacts: [{ day: '2026-09-01', newWords: added }] }),
    )
    expect([vocabTrend[0], vocabTrend[29]]).toMatchObject([
      { day: '2026-08-11', totalWords: first },
      { day: '2026-09-09', totalWords: last },
    ])
  })

  it('takes the first of equal days as the peak, and none when nothing is due', () => {
    // The forecast runs from 09-09 to 09-15, so the 9 reviews of 09-16 are neither summed nor the
    // peak: 2 + 5 + 5 = 12.
    const forecastByDay = { '2026-09-09': 2, '2026-09-10': 5, '2026-09-11': 5, '2026-09-16': 9 }
    expect(toLearningGrowthSnapshot(payload({ forecastByDay }))).toMatchObject({
      forecastTotal7d: 12,
      forecastPeakDay: { day: '2026-09-10' },
    })
    expect(toLearningGrowthSnapshot(payload()).forecastPeakDay).toBeNull()
  })

  it('is renewed at the end of the learning day when the server names no time', () => {
    // 03:00 UTC is noon in Tokyo, so the learning day ends at the next 19:00 UTC.
    const growth = toLearningGrowthSnapshot(
      payload({ nextRefreshAt: 'soon' }),
      '2026-09-09T03:00:00Z',
    )
    expect(growth.nextRefreshAt).toBe(Date.parse('2026-09-09T19:00:00Z'))
  })
})

describe('what waits in the outbox', () => {
  // One minute separates the first two, yet they fall on 8 and 9 September. The third is the first
  // moment of the 10th.
  const [YESTERDAY, TODAY, TOMORROW] = [
    '2026-09-08T18:59:00Z',
    '2026-09-08T19:00:00Z',
    '2026-09-09T19:00:00Z',
  ]
  // The fraction shows that each lesson is cut to 100 ms before it is added; cutting the sum of
  // three would give 302.
  const lesson = (lessonId: string, completedAt: string) => ({
    lessonId,
    completedAt,
    attempt: { studyMs: 100.9 },
  })
  const event = (reviewedAt: string, resolution: LearningResolution) => ({
    reviewedAt,
    resolution,
    clipId: 'clip',
  })

  it('counts a lesson once, and one from the future in the totals alone', () => {
    const lessons = [
      lesson('a', TODAY),
      lesson('a', YESTERDAY),
      lesson('b', TOMORROW),
      lesson('c', 'never'),
    ]
    // Lessons a, b and c raise the total from 2 to 5 and the listening time by 300. Today gets
    // only a and c, as the unreadable time of c counts as today and b lies ahead. That also gives
    // 1 + 2 for the thirty days.
    expect(projectPendingGrowthOverlay(payload({ lessons30d: 1 }), lessons, [])).toMatchObject({
      completedLessons: 5,
      lessons30d: 3,
      listeningTotalMs: 1300,
      activeDaysAll: ['2026-09-09'],
      dailyFacts: [{ day: '2026-09-09', studyMs: 200, completedLessons: 2 }],
    })
  })

  it('counts listening, recalls, and a clip that was watched twice as one', () => {
    const watched = { action: 'advance_no_question', watchCompletion: 'ended' } as const
    const recall = { taskId: '', assessmentKey: '', displayedRevision: 1, recalled: false }
    const before = payload({ dailyFacts: [{ day: '2026-09-09', studyMs: 7, newWords: 2 }] })
    // Both watched events name the same clip, so watchedClips rises by one while both days become
    // active. The 9000 ms from tomorrow are left out even of the total, unlike a future lesson.
    const after = projectPendingGrowthOverlay(
      before,
      [],
      [
        event(TODAY, watched),
        event(YESTERDAY, watched),
        event(TODAY, { action: 'record_listening', elapsedMs: 50 }),
        event(TOMORROW, { action: 'record_listening', elapsedMs: 9000 }),
        event(TODAY, { action: 'recall_meaning', ...recall }),
      ],
    )
    // Today's fact grows from 7 to 57 ms and keeps its 2 new words. The recall counts as a review
    // although the word was not recalled. Spreading the old payload checks that nothing else
    // changed.
    expect(after).toEqual({
      ...before,
      watchedClips: 6,
      listeningTotalMs: 1050,
      activeDaysAll: ['2026-09-08', '2026-09-09'],
      dailyFacts: [
        { day: '2026-09-09', studyMs: 57, newWords: 2, reviewedWords: 1, completedLessons: 0 },
      ],
    })
  })
})
