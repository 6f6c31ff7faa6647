import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'
import { isNoteAllowed, saveClipQualityReport } from '@/lib/actions/reportActions'
import { accountTransaction } from '@/lib/commands/accountStore'
import { errorText } from '@/lib/errors/errorText'
import { asUuid } from '@/lib/ids/publicIds'
import { runAccountOperation } from '@/lib/query/accountState'
import { debugFail } from '@/lib/telemetry/debugLog'

/** Queues the report and forgets the clip on this device. False when the input is refused. */
export async function persistClipQualityReport(
  spaceId: string,
  clipId: string,
  reason: ClipQualityReason,
  givenNote?: string,
): Promise<boolean> {
  const clip = asUuid('clp_', clipId)
  const note = givenNote?.trim() || null
  if (!clip || !asUuid('spc_', spaceId) || !isNoteAllowed(note, reason)) return false
  return runAccountOperation(async (lease) => {
    if (!(await saveClipQualityReport(spaceId, clipId, reason, note))) return false
    try {
      await accountTransaction(lease, async (store) => {
        await store.execute('DELETE FROM cache_target_clips WHERE clip_id=?', [clip])
        await store.execute('DELETE FROM cache_space_clip_materials WHERE clip_id=?', [clip])
      })
    } catch (error) {
      // The report is on its way. Told of a failure, the learner would send a second one.
      debugFail('content', 'reported clip stays cached', { reason: errorText(error) })
    }
    return true
  })
}
