/*
 * Keeps a learner's jumps on the path and reads them back from unknown values. Each jump replaces
 * the last target but adds to the skipped lessons. The decoders throw on a malformed value instead
 * of repairing it.
 */
import { asRecord, isFilled } from '@/lib/valueChecks'
import { rule } from './cardRule'

/** The learner's jumps ahead on the path. */
export type PathNavigation = {
  lastJump: JumpTarget | null
  skippedLessonIds: readonly string[]
}

export type PathJump = JumpTarget & { skippedLessonIds: readonly string[] }

/** `previousCompletion` is the lesson that was completed last when the jump was made. */
type JumpTarget = { lessonId: string; previousCompletion: string | null }

export const EMPTY_PATH_NAVIGATION: PathNavigation = Object.freeze({
  lastJump: null,
  skippedLessonIds: Object.freeze([]),
})

/**
 * Returns a new object, so the frozen empty value can be the start. The set drops repeats and
 * keeps the first occurrence: p, q and then q, r give p, q, r.
 */
export function applyCoursePathJump(
  navigation: PathNavigation,
  { lessonId, previousCompletion, skippedLessonIds }: PathJump,
): PathNavigation {
  return {
    lastJump: { lessonId, previousCompletion },
    skippedLessonIds: [...new Set([...navigation.skippedLessonIds, ...skippedLessonIds])],
  }
}

export function decodePathNavigation(value: unknown): PathNavigation {
  rule(value, 'Invalid course path navigation.')
  const { lastJump, skippedLessonIds } = asRecord(value)
  // Null is a valid answer, no jump yet; undefined goes on to `decodeTarget` and fails there.
  return {
    lastJump: lastJump === null ? null : decodeTarget(lastJump),
    skippedLessonIds: decodeSkipped(skippedLessonIds),
  }
}

export function decodePathJump(value: unknown): PathJump {
  const target = decodeTarget(value)
  const skippedLessonIds = decodeSkipped(asRecord(value).skippedLessonIds)
  // A target among its own skipped lessons would be passed over when the position is looked up.
  rule(!skippedLessonIds.includes(target.lessonId), 'A jump cannot skip its destination.')
  return { ...target, skippedLessonIds }
}

function decodeTarget(value: unknown): JumpTarget {
  const { lessonId, previousCompletion } = asRecord(value)
  rule(
    isFilled(lessonId) && (previousCompletion === null || isFilled(previousCompletion)),
    'Invalid course path jump.',
  )
  // Only these two fields are carried over; others are dropped.
  return { lessonId, previousCompletion }
}

function decodeSkipped(value: unknown): string[] {
  rule(Array.isArray(value) && value.every(isFilled), 'Invalid skipped course lessons.')
  return value
}
