import { LocalizedError } from '@/lib/errors/errorMessage'
import { ContractError } from '@/lib/errors/contractFault'

/** Whatever was thrown, as an error that a screen can show. */
export const sessionError = (failure: unknown): Error =>
  failure instanceof Error ? failure : new LocalizedError('无法继续学习，请重试。')

export const isCancellation = (failure: unknown): boolean =>
  failure instanceof ContractError
    ? failure.fault.category === 'cancelled'
    : failure instanceof Error && failure.name === 'AbortError'
