import { errorText } from './errorText'

export const FAULT_CATEGORIES = [
  'validation',
  'storage',
  'dependency',
  'network',
  'authorization',
  'conflict',
  'session-ended',
  'expired',
  'cancelled',
  'timeout',
  'unknown',
] as const

export const FAULT_RECOVERIES = [
  'retry', // the same request may succeed later
  'wait', // the outcome is still pending: observe it
  'reconcile', // stored or remote state disagrees: read again before going on
  'reauthenticate',
  'change-input', // the same input will fail again
  'none',
] as const

export type FaultCategory = (typeof FAULT_CATEGORIES)[number]
export type FaultRecovery = (typeof FAULT_RECOVERIES)[number]

/** What went wrong, and what the caller can do. Callers decide on category and recovery alone. */
export type ContractFault = Readonly<{
  code: string
  category: FaultCategory
  recovery: FaultRecovery
  /** English, for developers and monitoring: learners are told in their own language. */
  message: string
}>

export type FaultDefaults = Omit<ContractFault, 'message'>

export class ContractError extends Error {
  readonly fault: ContractFault

  constructor(fault: ContractFault) {
    super(fault.message)
    this.name = 'ContractError'
    this.fault = Object.freeze({ ...fault })
  }
}

/** The fault that an error carries, or one made of the defaults and the error's own message. */
export function stateFault(error: unknown, defaults: FaultDefaults): ContractFault {
  if (error instanceof ContractError) return error.fault
  return Object.freeze({ ...defaults, message: errorText(error) })
}

/** An error that carries a fault stays what it is; any other gets one made of the defaults. */
export const contractError = (error: unknown, defaults: FaultDefaults): ContractError =>
  error instanceof ContractError ? error : new ContractError(stateFault(error, defaults))

const errors = new WeakMap<ContractFault, ContractError>()

/** The same error for the same fault record, so that a screen isn't drawn again for an equal one. */
export function errorFromFault(fault: ContractFault): ContractError {
  let error = errors.get(fault)
  if (!error) {
    error = new ContractError(fault)
    errors.set(fault, error)
  }
  return error
}
