import type { Database } from '../../database.ts'
import type { Space } from './spaces.ts'

/** The days of a streak. They are kept, because a goal that is raised later must not take them away. */
export function createReachedGoals(database: Database) {
  const insert = database.prepare(
    'INSERT OR IGNORE INTO reached_goals (account_id, space_id, day, at) VALUES (?, ?, ?, ?)',
  )
  const list = database.prepare<[string, string], { at: string }>(
    'SELECT at FROM reached_goals WHERE account_id = ? AND space_id = ? ORDER BY day',
  )
  const add = database.transaction((space: Space, moments: readonly string[]): void => {
    for (const at of moments) insert.run(space.accountId, space.id, space.calendar.dayOf(at), at)
  })

  return {
    add,
    /** A moment of each day with enough new words, given when each word was first met. */
    settle(space: Space, introductions: readonly string[]): string[] {
      const days = Map.groupBy([...introductions].sort(), (at) => space.calendar.dayOf(at))
      add(
        space,
        [...days.values()].flatMap((moments) => moments[space.dailyNewTarget - 1] ?? []),
      )
      return list.all(space.accountId, space.id).map(({ at }) => at)
    },
  }
}
