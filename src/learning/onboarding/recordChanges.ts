// What may become of the onboarding record. A change that isn't allowed gives null.
import { deviceInterfaceLanguage } from '@/i18n/translator'
import { initialAnswers, onboardingSteps } from '@/lib/settings/onboardingRecord'
import type {
  OnboardingAnswers,
  OnboardingRecord,
  OnboardingStep,
} from '@/lib/settings/onboardingRecord'
import { findStartingLevel, hasLessons, offersLevel } from './courseEntryLevels'
import type { CourseEntryLevel } from './courseEntryLevels'

type Levels = readonly CourseEntryLevel[]

/**
 * Both bounds are allowed values. The usual goal stands in where none was given.
 */
const MINUTES = { least: 5, usual: 10, most: 25 }

export const newOnboardingRecord = (): OnboardingRecord => ({
  version: 1,
  completed: false,
  supportLanguage: deviceInterfaceLanguage(),
  step: 'launch',
  answers: initialAnswers,
})

/** The steps after the questions. A signed-in learner sees only these. */
export const isClosingStep = (step: OnboardingStep): boolean =>
  step === 'signup-wall' || step === 'plan-loaded' || step === 'lesson-splash'

/**
 * Past either end of the list the lookup finds nothing, and the step stays as it is: back from the
 * launch, at index 0, looks up index -1.
 */
export function adjacentStep(step: OnboardingStep, offset: 1 | -1): OnboardingStep {
  return onboardingSteps[onboardingSteps.indexOf(step) + offset] ?? step
}

export function canContinue(step: OnboardingStep, answers: OnboardingAnswers): boolean {
  switch (step) {
    case 'course-picker':
      return answers.course === 'ja'
    case 'level-start':
      // This asks only that both are filled in. Whether the start has a lesson needs the levels,
      // which withNextStep checks.
      return answers.level !== '' && answers.startingLevelId !== ''
    case 'motivation':
      return answers.motivations.length > 0
    case 'daily-goal':
      return answers.dailyMinutes >= MINUTES.least && answers.dailyMinutes <= MINUTES.most
    default:
      return true
  }
}

/** Sends a learner back to the choice of a level when the course no longer offers theirs. */
export function restoreOnboardingEntry(record: OnboardingRecord, levels: Levels): OnboardingRecord {
  // A finished learner isn't sent back, even if the course has since dropped their level.
  if (record.completed) return record
  const { step, answers } = record
  const isPastChoice = onboardingSteps.indexOf(step) > onboardingSteps.indexOf('level-start')
  const without = (lost: Partial<OnboardingAnswers>): OnboardingRecord => ({
    ...record,
    step: isPastChoice ? 'level-start' : step,
    answers: { ...answers, ...lost },
  })
  // An empty level is normal up to the choice and a fault after it, so it is repaired only in the
  // second case.
  if (!offersLevel(levels, answers.level) && (isPastChoice || answers.level !== '')) {
    return without({ level: '', startingLevelId: '' })
  }
  // At the choice itself an empty start just means that none is picked yet. Before the choice a
  // start without lessons is let through, because the learner still has to pass level-start.
  const needsStart = isPastChoice || (step === 'level-start' && answers.startingLevelId !== '')
  return needsStart && !canStart(record, levels) ? without({ startingLevelId: '' }) : record
}

export function withNextStep(record: OnboardingRecord, levels: Levels): OnboardingRecord | null {
  if (!canContinue(record.step, record.answers)) return null
  if (record.step === 'level-start' && !canStart(record, levels)) return null
  return { ...record, step: adjacentStep(record.step, 1) }
}

export function asCompleted(record: OnboardingRecord, levels: Levels): OnboardingRecord | null {
  if (!isClosingStep(record.step) || !canStart(record, levels)) return null
  return { ...record, completed: true, replayRequested: false }
}

export function patchedAnswers(
  answers: OnboardingAnswers,
  patch: Partial<OnboardingAnswers>,
  levels: Levels,
): OnboardingAnswers | null {
  const { course = '', level, startingLevelId } = patch
  // An empty course passes, so a patch can clear the choice.
  if (course !== '' && course !== 'ja') return null
  if (level !== undefined && !offersLevel(levels, level)) return null
  // An empty start passes as well, and is kept below because ?? replaces only a missing one.
  if (startingLevelId && !findStartingLevel(levels, startingLevelId)) return null
  // Keeps the start while the level stays the same. With level "one" and start "two", a patch to
  // "two" implies the start "two", and a patch to a level without lessons implies an empty start,
  // which canContinue then holds back.
  const impliedStart =
    level === undefined || level === answers.level
      ? answers.startingLevelId
      : (findStartingLevel(levels, level)?.levelId ?? '')
  // The start comes after the patch, so that a patch whose start is undefined can't wipe the
  // implied one.
  return { ...answers, ...patch, startingLevelId: startingLevelId ?? impliedStart }
}

/** Answers with which onboarding can be completed, if the course has any lesson at all. */
export function cleanedAnswers(given: OnboardingAnswers, levels: Levels): OnboardingAnswers {
  // The given start wins if lessons can begin there, then the first level that has any. If no
  // level has one, the given id stays, and asCompleted will refuse the record.
  const start = findStartingLevel(levels, given.startingLevelId) ?? levels.find(hasLessons)
  const startingLevelId = start?.levelId ?? given.startingLevelId
  // Zero and NaN fall back to the usual goal before the limits apply, so 0 gives 10 while 2 gives
  // 5. Rounding comes first too: 12.4 gives 12.
  const minutes = Math.round(given.dailyMinutes || MINUTES.usual)
  return {
    course: 'ja',
    level: offersLevel(levels, given.level) ? given.level : startingLevelId,
    startingLevelId,
    motivations: given.motivations.length > 0 ? [...given.motivations] : ['anime'],
    dailyMinutes: Math.min(Math.max(minutes, MINUTES.least), MINUTES.most),
  }
}

/**
 * Looks at the start and not at the level, since a learner may name a level that has no lessons
 * yet and begin at another.
 */
const canStart = ({ answers }: OnboardingRecord, levels: Levels) =>
  findStartingLevel(levels, answers.startingLevelId) !== undefined
