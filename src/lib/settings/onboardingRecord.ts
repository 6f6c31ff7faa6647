/*
 * Defines the onboarding record kept on the device and reads older forms of it into the current
 * one. Stored values pass through the decoder into readOnboarding, which checks the record, maps
 * its step with currentStep and then fills in and checks the answers with readAnswers. That order
 * matters, because the default course depends on the mapped step. The upload form leaves out
 * replayRequested and can be read by the same function.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { parseJson } from '@/lib/ids/publicIds'
import { isRecord } from '@/lib/valueChecks'

export const onboardingSteps = [
  'launch',
  'mascot-intro',
  'journey-intro',
  'course-picker',
  'level-start',
  'motivation',
  'daily-goal',
  'signup-wall',
  'plan-loaded',
  'lesson-splash',
] as const

export type OnboardingStep = (typeof onboardingSteps)[number]

/** What a new learner was asked. An empty value is a question that isn't answered. */
export type OnboardingAnswers = {
  course: string
  level: string
  startingLevelId: string
  motivations: readonly string[]
  dailyMinutes: number
}

export type OnboardingRecord = {
  version: 1
  completed: boolean
  replayRequested?: boolean
  /** The language that the learner reads the application in. */
  supportLanguage: string
  step: OnboardingStep
  answers: OnboardingAnswers
}

/**
 * This one object is handed out as the answers of completed records, so it is frozen. Freezing is
 * shallow, which is why the list inside is frozen separately.
 */
export const initialAnswers: OnboardingAnswers = Object.freeze({
  course: '',
  level: '',
  startingLevelId: '',
  motivations: Object.freeze([]),
  dailyMinutes: 0,
})

/** How far the learner of this device came, whoever is signed in. */
export const onboardingRecord = deviceSetting<OnboardingRecord | null>(
  {
    key: 'onboarding.record',
    defaultValue: null,
    decode(stored) {
      if (stored === null) return null
      try {
        // Going through JSON text lets stored values meet the same checks as any other record, and
        // the result is a newly built object without unknown properties.
        return readOnboarding(JSON.stringify(stored))
      } catch (cause) {
        throw new LocalizedError('本机选择记录无法读取，请重试。', { cause })
      }
    },
  },
  `${appEnvironment.storageNamespace}:onboarding`,
)

/** Reads a record of any age in today's form. */
export function readOnboarding(text: string): OnboardingRecord {
  const record = parseJson(text)
  if (!isRecord(record)) throw invalidRecord()
  const { version, completed, replayRequested, supportLanguage, answers } = record
  if (
    version !== 1 ||
    typeof completed !== 'boolean' ||
    (replayRequested !== undefined && typeof replayRequested !== 'boolean') ||
    !isText(supportLanguage) ||
    !supportLanguage
  ) {
    throw invalidRecord()
  }
  // The property replayRequested is added only when it was stored, so a record without it doesn't
  // gain one that is undefined.
  const known = {
    version,
    completed,
    ...(replayRequested !== undefined && { replayRequested }),
    supportLanguage,
  } as const
  // A completed record may lack answers. Its stored step is then ignored, even an unknown one such
  // as "gone", and the learner is placed at "lesson-splash". An unfinished record without answers
  // is refused below.
  if (completed && answers === undefined) {
    return { ...known, step: 'lesson-splash', answers: initialAnswers }
  }
  const step = currentStep(record.step)
  if (!step || !isRecord(answers)) throw invalidAnswers()
  return { ...known, step, answers: readAnswers(answers, step) }
}

/** What the account keeps of a record. It can be read as a record again. */
export function onboardingUploadPayload({
  completed,
  supportLanguage,
  step,
  answers: { course, level, startingLevelId, motivations, dailyMinutes },
}: OnboardingRecord): OnboardingRecord {
  // The list is copied, so the payload doesn't share it with the record and is no longer read-only
  // at run time.
  const answers = { course, level, startingLevelId, motivations: [...motivations], dailyMinutes }
  return { version: 1, completed, supportLanguage, step, answers }
}

/**
 * Relies on empty text, an empty list and zero meaning unanswered. The step and the course default
 * count as well: a course of "ja" filled in by readAnswers makes this true.
 */
export function hasOnboardingAnswers(answers: OnboardingAnswers): boolean {
  const { course, level, startingLevelId, motivations, dailyMinutes } = answers
  return Boolean(course || level || startingLevelId) || motivations.length > 0 || dailyMinutes > 0
}

/** Steps of earlier versions, and where their learners go on. */
const FORMER_STEPS = new Map<unknown, OnboardingStep>([
  ['language', 'course-picker'],
  ['referral', 'level-start'],
  ['challenges', 'level-start'],
  ['method', 'level-start'],
  ['level', 'level-start'],
  ['starting-point', 'level-start'],
  ['flashcards', 'daily-goal'],
  ['fluent-goal', 'daily-goal'],
  ['study-habit', 'daily-goal'],
  ['progress', 'signup-wall'],
  ['commitment', 'signup-wall'],
  ['generate-plan', 'signup-wall'],
  ['plan-loading', 'plan-loaded'],
])

/**
 * Current names are tried first, then former ones: "generate-plan" becomes "signup-wall". A name
 * in neither gives undefined, which readOnboarding refuses.
 */
const currentStep = (step: unknown): OnboardingStep | undefined =>
  onboardingSteps.find((known) => known === step) ?? FORMER_STEPS.get(step)

/**
 * Expects the step after mapping. A missing course becomes "ja", except at "launch", where it
 * stays empty. These defaults replace only undefined, so a stored empty course is kept and a null
 * one is refused.
 */
function readAnswers(answers: Record<string, unknown>, step: OnboardingStep): OnboardingAnswers {
  // Learners of earlier versions were never asked: there was one course only.
  const { course = step === 'launch' ? '' : 'ja', level = '', startingLevelId = '' } = answers
  // Null minutes count as unanswered here, unlike null text.
  const dailyMinutes = answers.dailyMinutes ?? 0
  const motivations = readMotivations(answers)
  const isValid =
    isMinutes(dailyMinutes) &&
    isText(course) &&
    isText(level) &&
    isText(startingLevelId) &&
    motivations.every(isText)
  if (!isValid) throw invalidAnswers()
  return { course, level, startingLevelId, motivations, dailyMinutes }
}

/**
 * A list is passed on unchecked, since readAnswers tests its entries. The single older value is
 * used only when there is no list: "travel" becomes a list of one, and an empty text becomes an
 * empty list.
 */
function readMotivations({ motivations, motivation }: Record<string, unknown>): unknown[] {
  if (Array.isArray(motivations)) return motivations
  return motivations === undefined && motivation && isText(motivation) ? [motivation] : []
}

const isText = (value: unknown): value is string => typeof value === 'string'

/**
 * Whole numbers from 0 to 25 pass, with 0 standing for no answer.
 */
const isMinutes = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 25

const invalidRecord = () => new Error('Invalid onboarding record')
const invalidAnswers = () => new Error('Invalid onboarding answers')
