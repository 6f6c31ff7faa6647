/*
 * Carries out one request of the page and returns its result, or throws. The order of the checks
 * matters: the exit animation and the completion are handled before the page must be active,
 * everything else after. Requests about a card first have their ids resolved against the lesson,
 * so handlers work with the lesson's own card. Media methods go to the browser or native set,
 * depending on where the app runs.
 */
import { browserApp } from '@/config/appEnvironment'
import { rule } from '@/course/model/cardRule'
import { validateFinishedAttempt } from '@/course/model/courseAttempt'
import type { CourseHostRequest } from '@/course/model/courseHost'
import { interfaceLanguage } from '@/i18n/translator'
import { courseReportAction, type CourseReport } from '@/lib/actions/reportActions'
import { asRecord, isTextList } from '@/lib/valueChecks'
import { crypto } from '@/platform/crypto'
import { packagedFiles } from '@/platform/packaged-files'
import { claimCourseCoach } from '../services/claimCourseCoach'
import { readCourseExitFoxChunk } from '../services/readCourseExitFoxChunk'
import { browserMedia } from './browserMedia'
import type { CardRequest, HostContext } from './HostContext'
import { nativeMedia } from './nativeMedia'

const HAPTIC_KINDS = ['selection', 'action', 'success', 'reject'] as const
const LONGEST_EXPLANATION = 2000
const DAY_MS = 86_400_000

/** Does what the lesson page asks for. The message of a failure goes back to it. */
export async function executeHostRequest(
  { method, params }: Pick<CourseHostRequest, 'method' | 'params'>,
  host: HostContext,
): Promise<unknown> {
  if (method === 'exit-fox') {
    rule(packagedFiles.available, 'Packaged exit animation is unavailable')
    return readCourseExitFoxChunk(params)
  }
  // A finished lesson counts also when the learner has looked away that very moment.
  if (method === 'complete') {
    // Validation runs before anything is recorded, and the page hears `recorded` only once
    // `completeCourse` has resolved.
    await host.completeCourse(host.lesson.id, validateFinishedAttempt(host.lesson, params))
    return { status: 'recorded' }
  }
  rule(host.isActive(), 'Course is inactive')
  switch (method) {
    case 'exit':
      return exit(asRecord(params).destination, host)
    case 'claim-coach':
      // An empty space id, meaning no learning space, falls back to `guest`.
      return claimCourseCoach(host.spaceId || 'guest', params)
    case 'haptic':
      return vibrate(asRecord(params).kind, host)
    case 'report':
      return report(cardRequest(params, host), host)
    default:
      // The remaining method names double as the keys of the handler objects, so a new method
      // needs either a case above or an entry in both.
      return (browserApp ? browserMedia : nativeMedia)[method](cardRequest(params, host), host)
  }
}

function cardRequest(given: unknown, { lesson }: HostContext): CardRequest {
  const params = asRecord(given)
  const card = lesson.cards.find(({ id }) => id === params.cardId)
  // An unknown card fails the request, whereas an unknown material passes as undefined and is left
  // to the handler.
  rule(card, 'Unknown course card')
  return { card, material: card.materials?.find(({ id }) => id === params.materialId), params }
}

function exit(
  destination: unknown,
  { lesson, onPractice, leaveReview, onPath }: HostContext,
): void {
  // Without an `onPractice` handler this does nothing; it does not fall through to the path. Any
  // destination other than `practice` leads there.
  if (destination === 'practice') return onPractice?.(lesson.id)
  leaveReview()
  onPath()
}

function vibrate(asked: unknown, { haptics, ownerId }: HostContext): void {
  // Finding the value in the list both checks it and narrows its type.
  const kind = HAPTIC_KINDS.find((each) => each === asked)
  rule(kind, 'Invalid feedback')
  // The random part gives each request a key of its own, even for the same kind and owner.
  haptics.capture().emit(kind, `web-course:${ownerId}:${crypto.randomUuid()}`)
}

function report({ card, params }: CardRequest, { lesson }: HostContext) {
  const { problems, correct, answer, explanation, timeTakenMs } = params
  // At least one problem must be named, but the explanation may be empty. Exactly 2000 characters
  // are still accepted.
  rule(
    card.category === 'exercise' &&
      asRecord(answer).submitted &&
      typeof correct === 'boolean' &&
      isTextList(problems) &&
      problems.length > 0 &&
      typeof explanation === 'string' &&
      explanation.length <= LONGEST_EXPLANATION,
    'Invalid challenge report',
  )
  // Card and revision come from the lesson, while answer and verdict are the page's. The time is
  // clamped to one day: -5 becomes 0, 90,000,000 becomes 86,400,000, and a value that is no number
  // counts as 0.
  const challenge = {
    lessonId: lesson.id,
    lessonRevision: lesson.revision,
    card,
    answer: answer as CourseReport['challenge']['answer'],
    correct,
    timeTakenMs: typeof timeTakenMs === 'number' ? Math.min(Math.max(0, timeTakenMs), DAY_MS) : 0,
    interfaceLanguage: interfaceLanguage(),
  }
  return courseReportAction.save({ challenge, problems, explanation })
}
