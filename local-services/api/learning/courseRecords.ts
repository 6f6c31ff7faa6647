import type { Database } from '../../database.ts'
import type { JsonRecord } from '../../http/call.ts'
import type { Space } from './spaces.ts'

export type CourseRecord = { lessonId: string; attempt: JsonRecord; completedAt: string }

/** The latest completion of each lesson. */
export function createCourseRecords(database: Database) {
  const save = database.prepare(
    `INSERT INTO course_completions (account_id, space_id, lesson_id, attempt, completed_at)
     VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET attempt = excluded.attempt, completed_at = excluded.completed_at
     WHERE excluded.completed_at >= completed_at`,
  )
  const list = database.prepare<[string, string], Record<keyof CourseRecord, string>>(
    `SELECT lesson_id AS lessonId, attempt, completed_at AS completedAt FROM course_completions
     WHERE account_id = ? AND space_id = ? ORDER BY completed_at, lesson_id`,
  )

  return {
    save(space: Space, { lessonId, attempt, completedAt }: CourseRecord): void {
      save.run(space.accountId, space.id, lessonId, JSON.stringify(attempt), completedAt)
    },
    list: (space: Space): CourseRecord[] =>
      list
        .all(space.accountId, space.id)
        .map((row) => ({ ...row, attempt: JSON.parse(row.attempt) as JsonRecord })),
  }
}
