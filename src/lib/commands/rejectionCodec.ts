import { ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { parseJson } from '@/lib/ids/publicIds'
import { asRecord } from '@/lib/valueChecks'

/** The fault of a failure that will repeat for ever, so that the command must not be tried again. */
export function commandRejection(error: unknown): ContractFault | undefined {
  return error instanceof ContractError && isRefusal(error.fault) ? error.fault : undefined
}

export function invalidCommandRejection(): ContractError {
  return new ContractError({
    code: 'invalid-command-rejection',
    category: 'storage',
    recovery: 'reconcile',
    message: 'The stored command rejection is invalid.',
  })
}

/** Reads a refusal that was stored on a journal row. */
export function decodeCommandRejection(text: string): ContractFault {
  const { code, category, recovery, message } = asRecord(parseJson(text)) as Partial<ContractFault>
  const fault = Object.freeze({ code, category, recovery, message })
  if (!isRefusal(fault)) throw invalidCommandRejection()
  return fault
}

function isRefusal(fault: Partial<ContractFault>): fault is ContractFault {
  const { code, message, category, recovery } = fault
  if (typeof code !== 'string' || code === '' || typeof message !== 'string') return false
  return category === 'validation' || category === 'conflict'
    ? recovery === 'change-input'
    : category === 'authorization' && recovery === 'none'
}
