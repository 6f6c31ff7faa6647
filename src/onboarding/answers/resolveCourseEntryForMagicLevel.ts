import { findStartingLevel, hasLessons, offersLevel } from '@/learning/onboarding/courseEntryLevels'
import type { CourseEntryLevel } from '@/learning/onboarding/courseEntryLevels'
import type { LevelId } from './magicAnswers'

/** The levels of the course that suit an answer, the best first. */
const CANDIDATES: Record<LevelId, readonly string[]> = {
  nothing: ['alphabet'],
  words: ['beginner', 'alphabet'],
  basic_conversations: ['basic', 'beginner', 'alphabet'],
  various_topics: ['intermediate-1', 'basic', 'beginner', 'alphabet'],
  advanced: ['advanced', 'intermediate-2', 'intermediate-1', 'basic', 'beginner', 'alphabet'],
}

/** Places a learner as high as the answer allows. Lessons start at the highest such level that has some. */
export function resolveCourseEntryForMagicLevel(
  answer: LevelId,
  levels: readonly CourseEntryLevel[],
): { level: string; startingLevelId: string } {
  const candidates = CANDIDATES[answer].map((name) => `mivelo-basic:${name}`)
  const level = candidates.find((id) => offersLevel(levels, id)) ?? levels[0]?.levelId ?? ''
  const start =
    candidates.find((id) => findStartingLevel(levels, id)) ?? levels.find(hasLessons)?.levelId
  return { level, startingLevelId: start ?? level }
}
