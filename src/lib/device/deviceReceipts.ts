/*
 * Turns stored receipt rows into frozen receipts and throws a `ContractError` for a row that
 * doesn't fit. There are two kinds of row: a plain value leaves no operation and no result, while
 * a transition names its operation and keeps its result as text to be decoded. The faults made
 * here all ask for the recovery 'reconcile'.
 */
import { ContractError, type FaultDefaults } from '@/lib/errors/contractFault'
import { isTime } from '@/lib/valueChecks'

export type DeviceReceipt<Result = undefined> = Readonly<{
  operationId: string
  result: Result
  committedAt: string
}>

/**
 * Apart from the id, a column may be null, so a row proves nothing until one of the functions
 * below has checked it.
 */
export type ReceiptRow = {
  id: string
  resource_id: string | null
  input_hash: string | null
  version: number | null
  committed_at: string | null
  operation: string | null
  result: string | null
}

/**
 * `transitionReceipt` does not compare the id with the row's. The caller has to pass the row that
 * belongs to it.
 */
export type TransitionIdentity = {
  id: string
  resource: string
  operation: string
  version: number
}

/** Throws unless the row is what committing a plain value leaves behind. */
export function valueReceipt(row: ReceiptRow): DeviceReceipt {
  const { id, operation, result, version, committed_at: committedAt } = row
  // Version 1 is fixed for plain values. An operation or a result would mean that the id belongs
  // to a transition.
  if (operation !== null || result !== null || version !== 1 || !isTime(committedAt)) {
    throw invalidReceipt()
  }
  return Object.freeze({ operationId: id, result: undefined, committedAt })
}

export function transitionReceipt<Result>(
  row: ReceiptRow,
  identity: TransitionIdentity,
  decodeResult: (text: string) => Result,
): DeviceReceipt<Result> {
  // Checked first, so that a stored version 2 asked for as version 3 is reported as a version
  // problem and not as a damaged row.
  if (row.version !== identity.version) {
    throw receiptFault(
      'operation-version-unavailable',
      'dependency',
      'This device action requires its original result decoder version.',
    )
  }
  const { committed_at: committedAt, result } = row
  if (
    row.operation !== identity.operation ||
    row.resource_id !== identity.resource ||
    !isInputHash(row.input_hash) ||
    !isTime(committedAt) ||
    typeof result !== 'string'
  ) {
    throw invalidReceipt()
  }
  // Whatever the decoder throws becomes the same fault as any other unreadable row, and its own
  // message is dropped.
  try {
    return Object.freeze({ operationId: row.id, result: decodeResult(result), committedAt })
  } catch {
    throw invalidReceipt()
  }
}

/**
 * Null is read as empty text, which fails the test for 64 hexadecimal digits.
 */
export const isInputHash = (text: string | null): boolean => /^[0-9a-f]{64}$/i.test(text ?? '')

export const invalidReceipt = (): ContractError =>
  receiptFault(
    'invalid-device-receipt',
    'storage',
    'The stored device operation receipt is invalid.',
  )

export const reusedIdentity = (message: string): ContractError =>
  receiptFault('identity-payload-conflict', 'conflict', message)

/**
 * Defined below its users, which works because they call it after the module has been loaded.
 */
const receiptFault = (code: string, category: FaultDefaults['category'], message: string) =>
  new ContractError({ code, category, recovery: 'reconcile', message })
