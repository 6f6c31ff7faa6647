import {
  ContractError,
  type ContractFault,
  type FaultDefaults,
  type FaultRecovery,
  stateFault,
} from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import {
  NetworkRequestError,
  NetworkUnavailableError,
  RequestTimeoutError,
} from '@/lib/errors/requestErrors'

/** `uncertain`: the server may have done it. `rejected`: it certainly hasn't, and won't. */
export type CloudFailurePhase = 'retryable' | 'waiting' | 'uncertain' | 'rejected'

/** Why a cloud action failed, and whether it may have taken effect all the same. */
export class CloudFailure extends ContractError {
  readonly phase: CloudFailurePhase

  constructor(phase: CloudFailurePhase, fault: ContractFault, cause?: unknown) {
    super(fault)
    this.phase = phase
    if (cause === undefined) return
    this.cause = cause
    // Read each time: it may speak the learner's language, which can change.
    Object.defineProperty(this, 'message', {
      configurable: true,
      get: () => errorText(cause),
    })
  }
}

const PHASES: Record<FaultRecovery, CloudFailurePhase> = {
  retry: 'retryable',
  reauthenticate: 'retryable',
  wait: 'waiting',
  reconcile: 'uncertain',
  'change-input': 'rejected',
  none: 'rejected',
}

export function cloudFailure(error: unknown): CloudFailure {
  if (error instanceof CloudFailure) return error
  const fault = stateFault(error, faultKind(error))
  return new CloudFailure(PHASES[fault.recovery], fault, error)
}

function faultKind(error: unknown): FaultDefaults {
  if (error instanceof NetworkUnavailableError) {
    return { code: 'network-unavailable', category: 'network', recovery: 'retry' }
  }
  if (error instanceof NetworkRequestError) {
    return { code: 'cloud-response-unknown', category: 'network', recovery: 'reconcile' }
  }
  if (error instanceof RequestTimeoutError) {
    return { code: 'cloud-response-unknown', category: 'timeout', recovery: 'reconcile' }
  }
  return { code: 'confirmation-unknown', category: 'unknown', recovery: 'reconcile' }
}
