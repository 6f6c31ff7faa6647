import type { CourseAttempt } from '@/course/model/courseAttempt'

// The application takes the page away while the connection is lost, and loads it again after that.
const KEY = 'lesson-run'

export type Run = {
  attempt: CourseAttempt
  /** How much the learner had studied and answered when the card in view came. */
  cardStart: { ms: number; results: number }
}

type KeptRun = { attemptId: string; run: Run }

/** The run as it was left, if the page belongs to the same opening of the lesson. */
export function keptRun(attemptId: string | undefined): Run | undefined {
  try {
    const kept = JSON.parse(localStorage.getItem(KEY) ?? 'null') as KeptRun | null
    return attemptId !== undefined && kept?.attemptId === attemptId ? kept.run : undefined
  } catch {
    return undefined // a browser may refuse to store anything
  }
}

/** Only the last one is kept. */
export function keepRun(attemptId: string | undefined, run: Run): void {
  if (attemptId === undefined) return
  try {
    localStorage.setItem(KEY, JSON.stringify({ attemptId, run } satisfies KeptRun))
  } catch {
    // The lesson goes on without it.
  }
}
