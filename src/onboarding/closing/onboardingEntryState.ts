/*
 * Looks up the chosen starting level and reduces it to an id and a translated title for the
 * closing screens.
 */
import { translateKnown } from '@/i18n/translator'
import { findStartingLevel } from '@/learning/onboarding/courseEntryLevels'
import type { CourseEntryLevel } from '@/learning/onboarding/courseEntryLevels'
import type { OnboardingAnswers } from '@/lib/settings/onboardingRecord'

export type OnboardingEntryState = { selectedStart?: { levelId: string; title: string } }

/** Where the lessons will start, under the name that the learner sees. */
export function onboardingEntryState(
  levels: readonly CourseEntryLevel[],
  { startingLevelId }: OnboardingAnswers,
): OnboardingEntryState {
  const level = findStartingLevel(levels, startingLevelId)
  // A level that isn't found passes through as undefined, and the splash then uses its own stage
  // name.
  return { selectedStart: level && { levelId: level.levelId, title: translateKnown(level.title) } }
}
