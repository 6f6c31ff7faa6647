import { appApi } from '@/lib/app-api/appApi'
import { stateUploadIdentity } from '@/lib/sync/uploadIdentity'
import {
  requireStateUploadReceipt,
  type StateUploadOperation,
  uploadRejection,
} from '@/lib/sync/uploadReceipts'
import { isRecord } from '@/lib/valueChecks'

/**
 * Writes rows of the replica on the server, all or none. With the same client id and id they are
 * written only once, however often they are sent.
 */
export async function submitDeferredStateRows(
  clientId: string,
  id: string,
  rows: readonly StateUploadOperation[],
  signal: AbortSignal,
): Promise<void> {
  const identity = stateUploadIdentity(clientId, id)
  const body = { protocolVersion: identity.protocolVersion, batch: rows }
  const answer = await appApi.commitStateTransaction(identity.key, body, signal)
  if (!isRecord(answer) || answer.ok !== true) throw uploadRejection(answer)
  requireStateUploadReceipt(answer, identity)
}
