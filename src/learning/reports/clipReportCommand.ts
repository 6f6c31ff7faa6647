/*
 * Turns a stored quality report into a row of the local clip_quality_reports table. The decoder
 * checks the input and hands it on unchanged, so the apply step converts the ids itself. It then
 * finds the user through the space, and updates the user's row for that clip or inserts one.
 */
import { isClipQualityReason } from '@/lib/actions/clipQualityReasons'
import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'
import { isNoteAllowed } from '@/lib/actions/reportActions'
import { accountCommand } from '@/lib/commands/accountCommand'
import { asUuid, normalizeUuid } from '@/lib/ids/publicIds'
import { asRecord, isFilled, isTime } from '@/lib/valueChecks'

type ClipReport = {
  /** For the row, when the account has none for the clip. */
  id: string
  spaceId: string
  clipId: string
  reason: ClipQualityReason
  note?: string | null
  reportedAt: string
}

/** New reports go through the report outbox. This finishes those that a journal still holds. */
export const clipReportCommand = accountCommand({
  key: 'learning.clip.report',
  version: 1,
  decode: decodeReport,
  orderingKey: ({ clipId }) => `clip-report:${clipId}`,
  async apply({ store }, report) {
    const [space, clip] = [asUuid('spc_', report.spaceId), asUuid('clp_', report.clipId)]
    const owner = await store.getOptional<{ user_id: string }>(
      'SELECT user_id FROM learning_spaces WHERE id = ?',
      [space],
    )
    if (!owner) throw new Error('Quality report account is unavailable.')
    // Looked up by user and clip, not by space. A report from a second space of the same user
    // overwrites the row, space_id included, and the row keeps its old id.
    const row = await store.getOptional<{ id: string }>(
      'SELECT id FROM clip_quality_reports WHERE user_id = ? AND clip_id = ?',
      [owner.user_id, clip],
    )
    const { reason, reportedAt } = report
    // A change from 'other' with a note to 'picture' stores null, so the old note does not survive
    // under the new reason.
    const note = reason === 'other' ? (report.note ?? null) : null
    if (row) {
      await store.execute(
        'UPDATE clip_quality_reports SET space_id = ?, reason = ?, note = ?, reported_at = ? WHERE id = ?',
        [space, reason, note, reportedAt, row.id],
      )
    } else {
      await store.execute(
        'INSERT INTO clip_quality_reports (id, user_id, space_id, clip_id, reason, note, reported_at) VALUES (?, ?, ?, ?, ?, ?, ?)',
        [report.id, owner.user_id, space, clip, reason, note, reportedAt],
      )
    }
  },
})

function decodeReport(input: unknown): ClipReport {
  const { id, spaceId, clipId, reason, note = null, reportedAt } = asRecord(input)
  // An empty note is checked as null, and a missing one counts as null too.
  const isValid =
    isFilled(id) &&
    normalizeUuid(id) &&
    isFilled(spaceId) &&
    asUuid('spc_', spaceId) &&
    isFilled(clipId) &&
    asUuid('clp_', clipId) &&
    isClipQualityReason(reason) &&
    isTime(reportedAt) &&
    (note === null || (typeof note === 'string' && isNoteAllowed(note || null, reason)))
  if (!isValid) throw new Error('Invalid quality report.')
  return input as ClipReport
}
