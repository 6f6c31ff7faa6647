import type { CourseAttempt } from '@/course/model/courseAttempt'
import type { Host } from './host'

// The application takes the page away while the connection is lost, and loads it again after that.
// It keeps the run meanwhile. Older ones, which hand none over, would end the lesson at a "run": with
// them the page keeps it in its own storage, which is enough wherever the web view isn't emptied.
const KEY = 'lesson-run'

export type Run = {
  attempt: CourseAttempt
  /** How much the learner had studied and answered when the card in view came. */
  cardStart: { ms: number; results: number }
}

type StoredRun = { attemptId: string; run: Run }

/** The run as it was left, if the page belongs to the same opening of the lesson. */
export function keptRun({ environment: { run, attemptId } }: Host): Run | null {
  return run === undefined ? storedRun(attemptId) : (run as Run | null)
}

export function keepRun(host: Host, run: Run): void {
  const { run: earlier, attemptId } = host.environment
  if (earlier !== undefined) host.send({ type: 'run', run })
  else if (attemptId !== undefined) storeRun({ attemptId, run })
}

function storedRun(attemptId: string | undefined): Run | null {
  try {
    const stored = JSON.parse(localStorage.getItem(KEY) ?? 'null') as StoredRun | null
    return attemptId !== undefined && stored?.attemptId === attemptId ? stored.run : null
  } catch {
    return null // a browser may refuse to store anything
  }
}

/** Only the last one is kept. */
function storeRun(stored: StoredRun): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(stored))
  } catch {
    // The lesson goes on without it.
  }
}
