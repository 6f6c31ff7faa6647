import { expect, it } from 'vitest'
import { learningDay, learningDayBounds } from './learningDay'

it.each([
  {
    zone: 'Asia/Shanghai',
    at: '2024-05-01T15:59:59.999Z',
    day: '2024-05-01',
    why: 'before midnight',
  },
  { zone: 'Asia/Shanghai', at: '2024-05-01T16:00:00.000Z', day: '2024-05-01', why: 'at midnight' },
  { zone: 'Asia/Shanghai', at: '2024-05-01T19:59:59.999Z', day: '2024-05-01', why: 'before 4:00' },
  { zone: 'Asia/Shanghai', at: '2024-05-01T20:00:00.000Z', day: '2024-05-02', why: 'at 4:00' },
  { zone: 'Asia/Tokyo', at: '2023-12-31T18:00:00.000Z', day: '2023-12-31', why: 'in the new year' },
  { zone: 'UTC', at: '2024-03-01T03:00:00.000Z', day: '2024-02-29', why: 'after a leap day' },
])('$at is $day in $zone, $why', ({ zone, at, day }) => {
  expect(learningDay(at, zone)).toBe(day)
})

it('takes the zone of the device when none is named, or one that it does not know', () => {
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions()
  const now = Date.now()
  expect(learningDay(now)).toBe(learningDay(now, timeZone))
  expect(learningDay(now, 'Asia/Nowhere')).toBe(learningDay(now, timeZone))
})

it.each([
  [
    'Asia/Shanghai',
    '2024-05-01T12:00:00Z',
    '2024-04-30T20:00:00.000Z',
    '2024-05-01T20:00:00.000Z',
    24,
  ],
  [
    'America/New_York',
    '2024-03-09T12:00:00Z',
    '2024-03-09T09:00:00.000Z',
    '2024-03-10T08:00:00.000Z',
    23,
  ],
  [
    'America/New_York',
    '2024-11-02T12:00:00Z',
    '2024-11-02T08:00:00.000Z',
    '2024-11-03T09:00:00.000Z',
    25,
  ],
  [
    'Australia/Lord_Howe',
    '2024-10-05T12:00:00Z',
    '2024-10-04T17:30:00.000Z',
    '2024-10-05T17:00:00.000Z',
    23.5,
  ],
])('a day in %s around %s lasts from %s to %s', (zone, at, start, end, hours) => {
  expect(learningDayBounds(zone, at)).toEqual([start, end])
  expect(Date.parse(end) - Date.parse(start)).toBe(hours * 3_600_000)
  const lastMoment = new Date(Date.parse(end) - 1)
  expect(learningDayBounds(zone, lastMoment)).toEqual([start, end])
})

it('stays right when more zones and days are asked for than are kept', () => {
  const zones = Array.from({ length: 12 }, (_, hours) => `Etc/GMT+${hours}`)
  const days = ['2024-05-01', '2024-05-02', '2024-05-03']
  for (const round of [1, 2]) {
    zones.forEach((zone, hours) => {
      for (const day of days) {
        const start = new Date(Date.parse(day) + (4 + hours) * 3_600_000).toISOString()
        expect([round, learningDayBounds(zone, start)[0]]).toEqual([round, start])
      }
    })
  }
})
