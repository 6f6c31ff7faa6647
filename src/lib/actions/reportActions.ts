/*
 * Queues what learners report about exercises and clips, and sends it later under the id of the
 * queued item. Both actions check their input when decoding it, but then go different ways: an
 * exercise report has an endpoint of its own that must answer with a receipt, while a clip report
 * is written as a table row. Clip reports should be queued through the function that first
 * normalizes ids and note.
 */
import { appApi } from '@/lib/app-api/appApi'
import { asUuid } from '@/lib/ids/publicIds'
import { learningOperationContracts } from '@/lib/operationContracts'
import { isRecord, isTime } from '@/lib/valueChecks'
import { type ClipQualityReason, isClipQualityReason } from './clipQualityReasons'
import { deferredAccountAction } from './deferredAccountActions'
import { submitDeferredStateRows } from './deferredStateRows'

const { operation, scenarios } = learningOperationContracts.reportChallenge
const { send } = scenarios.submit.fields

/** What a learner found wrong with an exercise that they have answered. */
export type CourseReport = {
  challenge: {
    lessonId: string
    lessonRevision: unknown
    card: { id: string }
    answer: { submitted: boolean }
    correct: boolean
    timeTakenMs: number
    interfaceLanguage: string
  }
  problems: readonly string[]
  explanation: string
}

export const courseReportAction = deferredAccountAction<CourseReport>({
  key: operation,
  send,
  // Optional chaining makes a missing part fail the check with this error and not with a
  // TypeError. The card id is required because it becomes part of the request path.
  decode(input) {
    const { challenge, problems } = (input ?? {}) as Partial<CourseReport>
    const isComplete =
      challenge?.card?.id && challenge.answer?.submitted && problems && problems.length > 0
    if (!isComplete) throw new Error('Invalid completed challenge report.')
    return input as CourseReport
  },
  async submit(report, id, signal) {
    const receipt = await appApi.reportChallenge(report, id, signal)
    // A successful status is not enough. A receipt with the status `seen` is refused, even with an
    // id and a time.
    const isRecorded =
      isRecord(receipt) &&
      receipt.status === 'recorded' &&
      Boolean(receipt.id) &&
      isTime(receipt.createdAt)
    if (!isRecorded) throw new Error('Invalid report receipt.')
  },
})

/** What a learner found wrong with a clip. */
export type ClipQualityReport = {
  space: string
  clip: string
  reason: ClipQualityReason
  /** In the learner's own words, for a reason that isn't on the list. */
  note: string | null
  /**
   * When the learner made the report, which can be long before it is sent.
   */
  at: string
}

/**
 * Counted in UTF-16 units, so many emoji take two or more.
 */
export const LONGEST_NOTE = 200

export const clipReportAction = deferredAccountAction<ClipQualityReport>({
  key: 'clip.report',
  send,
  decode(input) {
    const { space, clip, reason, note, at } = (input ?? {}) as Partial<ClipQualityReport>
    const isValid =
      spaceUuid(space) &&
      clipUuid(clip) &&
      isClipQualityReason(reason) &&
      isTime(at) &&
      isNoteAllowed(note ?? null, reason)
    if (!isValid) throw new Error('Invalid quality report.')
    return input as ClipQualityReport
  },
  // The queued item's id is also the row id: a repeated sending puts the same row, and two reports
  // about one clip stay apart.
  submit: ({ space, clip, reason, note, at }, id, signal) =>
    submitDeferredStateRows(
      'clip-report',
      id,
      [
        {
          op: 'PUT',
          table: 'clip_quality_reports',
          id,
          opData: {
            space_id: spaceUuid(space),
            clip_id: clipUuid(clip),
            reason,
            reported_at: at,
            note,
          },
        },
      ],
      signal,
    ),
})

/** Whether the report was queued. It is sent later. */
export async function saveClipQualityReport(
  spaceId: string,
  clipId: string,
  reason: ClipQualityReason,
  givenNote?: string | null,
): Promise<boolean> {
  const space = spaceUuid(spaceId)
  const clip = clipUuid(clipId)
  // A note of blanks trims to an empty string and becomes null, so it is allowed beside a listed
  // reason.
  const note = givenNote?.trim() || null
  // Bad ids and notes give false, but an unlisted reason without a note passes here and makes the
  // save below throw.
  if (!space || !clip || !isNoteAllowed(note, reason)) return false
  await clipReportAction.save({ space, clip, reason, note, at: new Date().toISOString() })
  return true
}

/**
 * The prefix keeps the kinds apart: a clip id written with `spc_` is not taken as a clip.
 */
const spaceUuid = (id: string | undefined) => asUuid('spc_', id ?? '')
const clipUuid = (id: string | undefined) => asUuid('clp_', id ?? '')

/**
 * For `other`, null and a note of 200 characters pass, and 201 fail. A listed reason passes with
 * null alone.
 */
export const isNoteAllowed = (note: string | null, reason: string): boolean =>
  note === null || (reason === 'other' && note.length <= LONGEST_NOTE)
