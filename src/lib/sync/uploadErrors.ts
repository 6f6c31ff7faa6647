import { ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import {
  AppApiError,
  NetworkRequestError,
  NetworkUnavailableError,
  RequestTimeoutError,
} from '@/lib/errors/requestErrors'
import type { StateUploadReceipt } from './uploadReceipts'

/** A sync request that the server answered with a failure status. */
export class SyncHttpError extends ContractError {
  readonly status: number

  constructor(status: number, step = 'upload', cause?: unknown) {
    super({
      code: `sync-http-${status}`,
      ...syncHttpKind(status),
      message: `PowerSync ${step} failed (${status}).`,
    })
    this.name = 'SyncHttpError'
    this.status = status
    if (cause !== undefined) this.cause = cause
  }
}

function syncHttpKind(status: number): Pick<ContractFault, 'category' | 'recovery'> {
  if (status === 401) return { category: 'authorization', recovery: 'reauthenticate' }
  if (status === 403) return { category: 'authorization', recovery: 'none' }
  if (status === 429 || status >= 500) return { category: 'network', recovery: 'retry' }
  return { category: 'dependency', recovery: 'reconcile' }
}

/** The server, or our own upload policy, will never take this change. It is dropped. */
export class UploadRefused extends ContractError {
  constructor(fault: Omit<ContractFault, 'recovery'>) {
    super({ ...fault, recovery: 'none' })
  }
}

/** The server holds a newer state, and has settled the transaction with a receipt all the same. */
export class SettledUploadConflict extends ContractError {
  readonly receipt: StateUploadReceipt

  constructor(code: string, receipt: StateUploadReceipt) {
    super({
      code,
      category: 'conflict',
      recovery: 'none',
      message:
        'This offline transaction was not applied because the server already has a newer state.',
    })
    this.receipt = receipt
  }
}

/** One transaction of a batch failed: only its positions are to blame. */
export class UploadTransactionFailure extends ContractError {
  readonly positions: readonly number[]

  constructor(positions: readonly number[], fault: ContractFault) {
    super(fault)
    this.positions = positions
  }
}

/** An answer that proves nothing. Whatever it says, the local changes stay queued. */
export class StateUploadReceiptError extends Error {
  readonly code = 'UPLOAD_RECEIPT_INVALID'

  constructor() {
    super('The server has not confirmed this durable transaction; local changes are retained.')
    this.name = 'StateUploadReceiptError'
  }
}

// Statuses that say "not now" or "not you", never "not this change".
const PASSING_CLIENT_STATUSES = new Set([401, 403, 408, 425, 426, 429])

/** Our server says why it refuses. A bare 404 comes from a gateway whose server is being replaced. */
export const isFromGateway = (error: unknown): boolean =>
  error instanceof AppApiError && error.status === 404 && !error.code

/** Whether the change was refused for good; every other failure keeps it queued. */
export function isUploadRefusal(error: unknown): boolean {
  if (error instanceof UploadRefused) return true
  if (!(error instanceof SyncHttpError || error instanceof AppApiError)) return false
  return error.status >= 400 && error.status < 500 && !PASSING_CLIENT_STATUSES.has(error.status)
}

/** The error under which a failed upload is recorded and thrown on. */
export function uploadFailure(cause: unknown): ContractError {
  if (cause instanceof AppApiError) return new SyncHttpError(cause.status, 'upload', cause)
  if (cause instanceof ContractError) return cause
  return new ContractError({ ...failureKind(cause), message: errorText(cause) })
}

function failureKind(cause: unknown): Omit<ContractFault, 'message'> {
  if (cause instanceof RequestTimeoutError) {
    return { code: 'state-upload-timeout', category: 'timeout', recovery: 'retry' }
  }
  if (cause instanceof NetworkRequestError || cause instanceof NetworkUnavailableError) {
    return { code: 'state-upload-network', category: 'network', recovery: 'retry' }
  }
  if (cause instanceof StateUploadReceiptError) {
    return { code: 'state-upload-invalid-receipt', category: 'dependency', recovery: 'reconcile' }
  }
  return { code: 'state-upload-unconfirmed', category: 'unknown', recovery: 'retry' }
}
