/*
 * Lays this device's own marks over the words that the server has computed. nativeStudyClaims
 * reads them from the local database as overlay rows, and withClaims replaces the words they name,
 * working out status and due date again. The two are joined by identity_id, which has to equal the
 * word's id. Words without a claim pass through as the same objects.
 */
import type { OverlayRow } from '@/lib/query/webAccountSnapshot'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import type { StudySnapshot, StudyStatus, StudyWord } from './StudySnapshot'

/**
 * The marks and claims of this device that the server's copy may lack: from the moment they are
 * applied until a copy arrives that was asked for after they were confirmed.
 */
export async function nativeStudyClaims(
  space: string | null,
  { asOf }: Pick<StudySnapshot, 'asOf'>,
  readStartedAt: string | undefined,
): Promise<OverlayRow[]> {
  if (!space) return []
  await initializeUserData()
  // The cross join keeps the few commands on the outside, however many words are marked.
  const rows = await powerSyncDatabase.getAll<{ id: string }>(
    `SELECT DISTINCT mark.id, mark.space_id, mark.identity_id, mark.mastered, mark.progress_override
     FROM local_state_commands AS command
     CROSS JOIN manual_mastery AS mark
       ON mark.space_id = ? AND mark.identity_id = command.payload ->> 'identityId'
     WHERE command.operation IN ('learning.mastery.set', 'learning.progress.claim')
       AND command.applied_at IS NOT NULL AND command.rejected_at IS NULL
       AND CASE WHEN command.confirmed_at IS NULL
         THEN command.replication_error ->> 'recovery' IS NOT 'none'
         ELSE julianday(command.confirmed_at) >= julianday(?) END
       AND command.ordering_key = 'mastery:' || mark.space_id || ':' || mark.identity_id
       AND julianday(command.payload ->> 'recordedAt') <= julianday(mark.updated_at)`,
    [space, readStartedAt ?? asOf],
  )
  // An unconfirmed command counts unless its error has the recovery "none"; IS NOT also accepts a
  // missing error, where "<>" would yield null and drop the row. A mark older than its command is
  // left out.
  return rows.map(({ id, ...opData }) => ({ table: 'manual_mastery', op: 'PUT', id, opData }))
}

export function withClaims(
  words: readonly StudyWord[],
  rows: readonly OverlayRow[],
): readonly StudyWord[] {
  // Handing back the same array spares callers that compare by identity a needless change.
  if (rows.length === 0) return words
  // If two rows name the same word, the later one wins.
  const claims = new Map(rows.map(({ opData }) => [opData?.identity_id, opData]))
  return words.map((word) => {
    const claim = claims.get(word.id)
    return claim ? withClaim(word, claim) : word
  })
}

function withClaim(word: StudyWord, claim: Readonly<Record<string, unknown>>): StudyWord {
  const override = claim.progress_override
  // Any override ends mastery by the schedule, while a claim without one leaves it in force.
  const automatic = word.automatic && !override
  // SQLite stores the flag as a number, so true wouldn't count here.
  const manual = claim.mastered === 1
  return {
    ...word,
    automatic,
    manual,
    status: manual || automatic ? 'mastered' : unmasteredStatus(word, override),
    reviewDueAt: manual || override === 'pending' ? null : word.reviewDueAt,
  }
}

function unmasteredStatus(word: StudyWord, override: unknown): StudyStatus {
  if (override === 'pending' || override === 'learned') return override
  if (word.status !== 'mastered') return word.status
  // The old status says only "mastered", so traces of study decide: a due date or a meeting today
  // makes it "learned", otherwise it is "pending".
  return word.reviewDueAt || word.today || word.reviewedToday ? 'learned' : 'pending'
}
