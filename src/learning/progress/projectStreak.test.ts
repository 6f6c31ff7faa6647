import { expect, it, vi } from 'vitest'
import { projectStreak } from './projectStreak'

const NOW = '2024-03-02T12:00:00Z'
const noons = (...days: string[]) => days.map((day) => `2024-${day}T12:00:00Z`)

it.each([
  { why: 'today counts', at: noons('03-02'), current: 1, longest: 1 },
  { why: 'today is not over yet', at: noons('02-29', '03-01'), current: 2, longest: 2 },
  { why: 'a whole day was missed', at: noons('02-29'), current: 0, longest: 1 },
  {
    why: 'an earlier run was longer',
    at: noons('03-02', '03-01', '02-26', '02-27', '02-28'),
    current: 2,
    longest: 3,
  },
  {
    why: 'the small hours belong to the evening',
    at: ['2024-03-01T02:00:00Z'],
    current: 0,
    longest: 1,
  },
  { why: 'tomorrow is left out', at: noons('03-02', '03-02', '03-03'), current: 1, longest: 1 },
])('is $current, and at most $longest, when $why', ({ at, current, longest }) => {
  expect(projectStreak(at, 'UTC', NOW)).toMatchObject({ current, longest })
})

it('looks up the day of a past goal once, since a year of them comes with every word', () => {
  const goals = noons('02-20', '02-21', '02-22')
  projectStreak(goals, 'UTC', NOW)
  const lookUps = vi.spyOn(Intl.DateTimeFormat.prototype, 'formatToParts')
  projectStreak([...goals], 'UTC', NOW)
  expect(lookUps).toHaveBeenCalledOnce() // for today
})
