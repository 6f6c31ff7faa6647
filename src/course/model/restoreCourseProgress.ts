/*
 * Turns stored data of unknown shape into course progress, and lays current progress over it. Runs
 * and answers are decoded one by one, so a bad entry is lost without costing its neighbours. A run
 * must be sound in its structure, but its study time and results are repaired instead of refused.
 */
import { isFilled, isRecord, isTextList } from '@/lib/valueChecks'
import { isRevision } from './catalogRule'
import { attemptFinished, type CourseAnswer, type CourseAttempt } from './courseAttempt'
import { EMPTY_COURSE_PROGRESS, type CourseProgress } from './courseProgress'
import type { CourseCatalog } from './courseRelease'

/**
 * What can be kept of stored progress: only finished runs. The catalog has no say, so that a lesson
 * that is gone from one release is still done when it comes back.
 */
export function restoreCourseProgress(_catalog: CourseCatalog, stored: unknown): CourseProgress {
  if (!isRecord(stored) || !isRecord(stored.attempts)) return EMPTY_COURSE_PROGRESS
  const { attempts, completedLessons, lastLessonId } = stored
  return {
    attempts: decodeEach(attempts, decodeFinishedAttempt),
    completedLessons: isTextList(completedLessons) ? [...new Set(completedLessons)] : [],
    lastLessonId: typeof lastLessonId === 'string' ? lastLessonId : null,
  }
}

/** The current progress, with all that it lacks of the stored one. */
export function retainCourseHistory(
  catalog: CourseCatalog,
  stored: unknown,
  current: CourseProgress,
): CourseProgress {
  const restored = restoreCourseProgress(catalog, stored)
  // For a key on both sides the current run replaces the stored one whole; their fields aren't
  // mixed.
  return {
    attempts: { ...restored.attempts, ...current.attempts },
    completedLessons: [...new Set([...restored.completedLessons, ...current.completedLessons])],
    lastLessonId: current.lastLessonId ?? restored.lastLessonId,
  }
}

function decodeFinishedAttempt(stored: Record<string, unknown>): CourseAttempt | undefined {
  const { revision, currentCardId, completed, cardRevisions, answers, studyMs, results } = stored
  // As a constant over destructured constants, this check narrows their types for TypeScript after
  // the early return too.
  const isAttempt =
    isRevision(revision) &&
    (currentCardId === null || typeof currentCardId === 'string') &&
    isTextList(completed) &&
    isMapOf(cardRevisions, isRevision) &&
    isRecord(answers)
  if (!isAttempt) return undefined
  // Study time that is missing, negative or not finite becomes 0. Results that aren't flags drop
  // out and the rest close up: `[true, 1, false]` becomes `[true, false]`.
  const attempt = {
    revision,
    cardRevisions,
    currentCardId,
    completed,
    studyMs: typeof studyMs === 'number' && Number.isFinite(studyMs) ? Math.max(0, studyMs) : 0,
    results: Array.isArray(results) ? results.filter(isFlag) : [],
    answers: decodeEach(answers, decodeAnswer),
  }
  return attemptFinished(attempt) ? attempt : undefined
}

function decodeAnswer(stored: Record<string, unknown>): CourseAnswer | undefined {
  const { submitted, optionId, values, order, revealed, traced } = stored
  const isAnswer =
    isFlag(submitted) &&
    (optionId === undefined || isFilled(optionId)) &&
    (values === undefined || isMapOf(values, (value) => typeof value === 'string')) &&
    (order === undefined || isTextList(order)) &&
    (revealed === undefined || isFlag(revealed)) &&
    (traced === undefined || isFlag(traced))
  // Built field by field, so unknown stored fields don't come along. One wrong field rejects the
  // whole answer.
  return isAnswer ? { submitted, optionId, values, order, revealed, traced } : undefined
}

/** Leaves out what doesn't decode. */
function decodeEach<Value>(
  stored: Record<string, unknown>,
  decode: (entry: Record<string, unknown>) => Value | undefined,
): Record<string, Value> {
  return Object.fromEntries(
    Object.entries(stored).flatMap(([key, entry]) => {
      const value = isRecord(entry) ? decode(entry) : undefined
      return value ? [[key, value]] : []
    }),
  )
}

/**
 * An empty record passes, since `every` holds when there is nothing to check.
 */
function isMapOf<Value>(
  value: unknown,
  isValue: (member: unknown) => member is Value,
): value is Record<string, Value> {
  return isRecord(value) && Object.values(value).every(isValue)
}

/**
 * TypeScript infers the predicate `value is boolean` here, on which the callers' narrowing rests;
 * a declared return type of `boolean` would lose it.
 */
const isFlag = (value: unknown) => typeof value === 'boolean'
