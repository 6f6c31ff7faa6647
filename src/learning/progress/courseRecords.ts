import type { CourseAttempt } from '@/course/model/courseAttempt'
import type { CourseProgress } from '@/course/model/courseProgress'

/** A finished lesson. Times are ISO texts. */
export type CourseRecord = {
  lessonId: string
  attempt?: CourseAttempt
  completedAt: string
  updatedAt: string
}

/**
 * The UUID of the learning space that a scope names: account id, colon, space id. A learner without
 * an account or a space has a scope, too ("anonymous:none"), which names none.
 */
export function courseAccountScope(scope: string): string | null {
  const colon = scope.lastIndexOf(':')
  if (colon < 1) return null
  const digits = /^([0-9a-f]{8})(-?)([0-9a-f]{4})\2([0-9a-f]{4})\2([0-9a-f]{4})\2([0-9a-f]{12})$/i
  const match = digits.exec(scope.slice(colon + 1).replace(/^spc_/, ''))
  if (!match) return null
  const [, first, , ...rest] = match
  return [first, ...rest].join('-').toLowerCase()
}

export const courseRecordsKey = (scope: string) => ['course-progress-source', scope] as const
export const courseProgressKey = (scope: string) => ['course-progress', scope] as const

/** Both lists as one, the oldest record first. Of two records of a lesson the newer one stays. */
export function mergeCourseRecords(
  base: readonly CourseRecord[],
  overlay: readonly (Omit<CourseRecord, 'updatedAt'> & { updatedAt?: string })[],
): CourseRecord[] {
  const merged = new Map(base.map((record) => [record.lessonId, record]))
  for (const record of overlay) {
    const updatedAt = record.updatedAt ?? record.completedAt
    const known = merged.get(record.lessonId)
    if (!known || timeOf(known.updatedAt) < timeOf(updatedAt)) {
      merged.set(record.lessonId, { ...record, updatedAt })
    }
  }
  return [...merged.values()].sort(byUpdate)
}

export function courseProgressFromRecords(records: readonly CourseRecord[]): CourseProgress {
  return {
    lastLessonId: records.at(-1)?.lessonId ?? null,
    completedLessons: records.map(({ lessonId }) => lessonId),
    attempts: Object.fromEntries(
      records.flatMap(({ lessonId, attempt }) => (attempt ? [[lessonId, attempt]] : [])),
    ),
  }
}

function byUpdate(a: CourseRecord, b: CourseRecord): number {
  const [first, second] = [timeOf(a.updatedAt), timeOf(b.updatedAt)]
  if (first !== second) return first < second ? -1 : 1
  return a.lessonId < b.lessonId ? -1 : 1
}

/** An unreadable time counts as the oldest. */
function timeOf(text: string): number {
  const time = Date.parse(text)
  return Number.isNaN(time) ? -Infinity : time
}
