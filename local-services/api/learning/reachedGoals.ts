import type { Database } from '../../database.ts'
import type { Space } from './spaces.ts'

/**
 * The days of a streak. They are kept, because neither a goal that is raised later nor a new time zone
 * may take them away.
 */
export function createReachedGoals(database: Database) {
  const insert = database.prepare(
    'INSERT OR IGNORE INTO reached_goals (account_id, space_id, day, at) VALUES (?, ?, ?, ?)',
  )
  const list = database.prepare<[string, string], { day: string; at: string }>(
    'SELECT day, at FROM reached_goals WHERE account_id = ? AND space_id = ? ORDER BY day',
  )
  const add = database.transaction((space: Space, moments: readonly string[]): void => {
    for (const at of moments) insert.run(space.accountId, space.id, space.calendar.dayOf(at), at)
  })

  return {
    add,
    /** A moment of each day with enough new words, given when each word was first met. */
    settle(space: Space, introductions: readonly string[]): string[] {
      const { dayOf } = space.calendar
      const reached = () => list.all(space.accountId, space.id)
      const before = reached()
      // In a new time zone, the words that reached a day may lie in one that was missed.
      const counted = new Set(before.map(({ at }) => dayOf(at)))
      const days = Map.groupBy([...introductions].sort(), (at) => dayOf(at))
      const added = [...days].flatMap(([day, moments]) =>
        counted.has(day) ? [] : (moments[space.dailyNewTarget - 1] ?? []),
      )
      // The latest count for that later day, too, or the streak would end with the journey.
      const carried = before.slice(-1).flatMap(({ day, at }) => (dayOf(at) > day ? at : []))
      add(space, [...carried, ...added])
      // Devices find the day by the time zone of now. In each zone, one of these lies in it.
      return reached().map(({ day, at }) =>
        [at, `${day}T12:00:00.000Z`, `${day}T20:00:00.000Z`].find((time) => dayOf(time) === day)!,
      )
    },
  }
}
