import { parseJson } from '@/lib/ids/publicIds'
import { StateUploadReceiptError } from './uploadErrors'
import { type DurableUploadIdentity, stateUploadIdentity } from './uploadIdentity'

/** Ids of upload-queue entries: whole numbers from 1 on, each above the one before. */
function isPositionList(value: unknown): value is number[] {
  return (
    Array.isArray(value) &&
    value.every((position: unknown, index) => {
      const previous = index === 0 ? 0 : (value[index - 1] as number)
      return Number.isSafeInteger(position) && (position as number) > previous
    })
  )
}

export function requirePositions(value: unknown): readonly number[] {
  if (!isPositionList(value)) throw new StateUploadReceiptError()
  return value
}

/** The list that a JSON text holds, or nothing when it holds none. */
export function parsePositions(text: string): readonly number[] | undefined {
  const value = parseJson(text)
  return isPositionList(value) ? value : undefined
}

/** The identity of the transaction that carries these entries. */
export function positionsIdentity(
  clientId: string,
  positions: readonly number[],
): DurableUploadIdentity {
  if (positions.length === 0) throw new StateUploadReceiptError()
  return stateUploadIdentity(clientId, `${positions[0]}-${positions.at(-1)}`)
}

/** SQL for the journal rows that own one of the entries in the JSON list bound to `?`. */
export const SHARES_UPLOAD_POSITION = `EXISTS (
  SELECT 1 FROM json_each(CASE WHEN json_valid(upload_ids) THEN upload_ids ELSE '[]' END)
  WHERE value IN (SELECT value FROM json_each(?))
)`
