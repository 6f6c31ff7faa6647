import type { Sessions } from '../../auth/sessions.ts'
import type { Clock } from '../../clock.ts'
import type { Database } from '../../database.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import { createCourseRecords } from './courseRecords.ts'
import { createLearningEvents } from './learningEvents.ts'
import { createPromises } from './promises.ts'
import { createReachedGoals } from './reachedGoals.ts'
import { createSpaces } from './spaces.ts'
import { createStudyBooks } from './studyBooks.ts'
import { createWordProgress } from './wordProgress.ts'

type Services = { database: Database; rows: ReplicaRows; sessions: Sessions; clock: Clock }

export type Learning = ReturnType<typeof createLearning>

/** What is known of the learners' progress. Feeds and snapshots are all views of this. */
export function createLearning({ database, rows, sessions, clock }: Services) {
  const progress = createWordProgress(database)
  const promises = createPromises(rows)
  return {
    progress,
    promises,
    spaces: createSpaces(rows, sessions, clock),
    books: createStudyBooks(database, rows, { promises, progress }),
    events: createLearningEvents(database, progress),
    lessons: createCourseRecords(database),
    goals: createReachedGoals(database),
  }
}
