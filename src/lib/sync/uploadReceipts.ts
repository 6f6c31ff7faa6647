import { debugLog } from '@/lib/telemetry/debugLog'
import { isRecord } from '@/lib/valueChecks'
import { SettledUploadConflict, StateUploadReceiptError, UploadRefused } from './uploadErrors'
import type { DurableUploadIdentity } from './uploadIdentity'

export type StateUploadReceipt = {
  readonly protocolVersion: 1
  readonly key: string
  /** The server's digest of the request that it settled, 64 lower-case hexadecimal digits. */
  readonly requestDigest: string
}

export type StateUploadRejection = { code: string; table?: string; id?: string; detail?: string }

/** One operation of a state transaction. */
export type StateUploadOperation = {
  readonly op: 'PUT' | 'PATCH' | 'DELETE'
  readonly table: string
  readonly id: string
  readonly opData?: Readonly<Record<string, unknown>>
}

/** Refusals that the server settles with a receipt, each bound to the one table it may speak of. */
export const SETTLED_UPLOAD_CONFLICTS = Object.freeze({
  PREFERENCE_REVISION_CONFLICT: 'account_preferences',
  LEARNING_SPACE_REVISION_CONFLICT: 'learning_spaces',
} as const)

export type SettledUploadConflictCode = keyof typeof SETTLED_UPLOAD_CONFLICTS

export function isSettledUploadConflictCode(code: unknown): code is SettledUploadConflictCode {
  return typeof code === 'string' && Object.hasOwn(SETTLED_UPLOAD_CONFLICTS, code)
}

const REQUEST_DIGEST = /^[0-9a-f]{64}$/

/** The receipt itself, when it is one for this identity. */
export function readUploadReceipt(
  receipt: unknown,
  identity: DurableUploadIdentity,
): StateUploadReceipt {
  if (
    !isRecord(receipt) ||
    receipt.protocolVersion !== identity.protocolVersion ||
    receipt.key !== identity.key ||
    typeof receipt.requestDigest !== 'string' ||
    !REQUEST_DIGEST.test(receipt.requestDigest)
  ) {
    throw new StateUploadReceiptError()
  }
  return Object.freeze({
    protocolVersion: 1,
    key: identity.key,
    requestDigest: receipt.requestDigest,
  })
}

/** Nothing local counts as confirmed before this has passed: a success status alone proves nothing. */
export function requireStateUploadReceipt(
  response: unknown,
  identity: DurableUploadIdentity,
): StateUploadReceipt {
  if (
    !isRecord(response) ||
    response.ok !== true ||
    !Array.isArray(response.rejections) ||
    response.rejections.length > 0
  ) {
    throw new StateUploadReceiptError()
  }
  return readUploadReceipt(response.receipt, identity)
}

export function requireStateUploadConflictReceipt(
  response: unknown,
  identity: DurableUploadIdentity,
): { receipt: StateUploadReceipt; code: SettledUploadConflictCode } {
  if (!isRecord(response) || response.ok !== false) throw new StateUploadReceiptError()
  const [rejection, ...others] = Array.isArray(response.rejections)
    ? (response.rejections as unknown[])
    : []
  if (
    others.length > 0 ||
    !isRecord(rejection) ||
    !isSettledUploadConflictCode(rejection.code) ||
    rejection.table !== SETTLED_UPLOAD_CONFLICTS[rejection.code] ||
    typeof rejection.id !== 'string' ||
    typeof rejection.detail !== 'string'
  ) {
    throw new StateUploadReceiptError()
  }
  return { receipt: readUploadReceipt(response.receipt, identity), code: rejection.code }
}

/** The refusal that a negative answer states. One that gives no reason counts as unconfirmed instead. */
export function uploadRejection(response: unknown, requestId?: string): UploadRefused {
  const rejections = isRecord(response) && response.ok === false ? response.rejections : undefined
  const first: unknown = Array.isArray(rejections) ? rejections[0] : undefined
  if (!isRecord(first) || typeof first.code !== 'string' || first.code === '')
    throw new StateUploadReceiptError()
  const { code, table, detail } = first
  debugLog('sync', 'upload rejected; transaction dropped', {
    code,
    ...(typeof table === 'string' && { table }),
    ...(typeof detail === 'string' && detail !== '' && { reason: detail }),
    ...(requestId !== undefined && { requestId }),
  })
  return new UploadRefused({
    code,
    category: rejectionCategory(code),
    message: `The server refused the upload (${code}); the local change was dropped.`,
  })
}

function rejectionCategory(code: string): 'authorization' | 'conflict' | 'validation' {
  if (code === 'WRONG_SUBJECT' || code === 'FACT_NOT_ALLOWED') return 'authorization'
  return code.endsWith('_CONFLICT') ? 'conflict' : 'validation'
}

/** The receipt of an accepted transaction. A refusal or a settled conflict is thrown as what it is. */
export function requireUploadAcceptance(
  response: unknown,
  identity: DurableUploadIdentity,
  requestId?: string,
): StateUploadReceipt {
  if (isRecord(response) && response.ok === false) {
    if (response.receipt === undefined || response.receipt === null)
      throw uploadRejection(response, requestId)
    const { receipt, code } = requireStateUploadConflictReceipt(response, identity)
    throw new SettledUploadConflict(code, receipt)
  }
  return requireStateUploadReceipt(response, identity)
}
