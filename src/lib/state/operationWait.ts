/*
 * Lets a caller wait a limited time for work that goes on regardless. The work races a promise
 * that can only reject, on a timer or on the caller's abort signal, and whichever settles first
 * decides the result. The timer and the listener are taken down again however the race ends.
 */
import { ContractError } from '@/lib/errors/contractFault'
import { LONGEST_TIMER_MS } from '@/lib/longestTimer'

export type WaitOptions = {
  /** 30 seconds when absent. */
  timeoutMs?: number
  signal?: AbortSignal
  /** For reads: whether what is known already will do. */
  freshness?: 'cache-ok' | 'source-current'
}

const DEFAULT_TIMEOUT_MS = 30_000

export function validateWait({ timeoutMs = DEFAULT_TIMEOUT_MS, signal }: WaitOptions = {}): number {
  if (!Number.isFinite(timeoutMs) || timeoutMs <= 0) {
    throw new ContractError({
      code: 'invalid-wait-timeout',
      category: 'validation',
      recovery: 'change-input',
      message: 'Wait timeout must be a finite positive number.',
    })
  }
  // A signal that is already aborted fires no further `abort` event, so the listener added later
  // would never hear of it.
  if (signal?.aborted) throw waitCancelled()
  return timeoutMs
}

/** Waits for work without owning it: after a time-out or a cancelled wait the work goes on. */
export async function waitForOperation<T>(
  source: PromiseLike<T>,
  options: WaitOptions = {},
): Promise<T> {
  const work = Promise.resolve(source)
  work.catch(() => {}) // perhaps nobody waits any more when it fails
  // Checked after the handler above is attached, since this can throw and leave a failing source
  // with nobody listening.
  const timeoutMs = validateWait(options)
  const { signal } = options
  let release = () => {}
  const end = new Promise<never>((_, reject) => {
    const cancel = () => reject(waitCancelled())
    // A delay beyond the signed 32-bit range makes `setTimeout` fire almost at once, hence the
    // cap.
    const timer = setTimeout(() => reject(waitTimeout()), Math.min(timeoutMs, LONGEST_TIMER_MS))
    signal?.addEventListener('abort', cancel)
    release = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', cancel)
    }
  })
  try {
    return await Promise.race([work, end])
  } finally {
    release()
  }
}

function waitCancelled(): ContractError {
  return new ContractError({
    code: 'wait-cancelled',
    category: 'cancelled',
    recovery: 'none',
    message: 'Operation observation was cancelled.',
  })
}

function waitTimeout(): ContractError {
  return new ContractError({
    code: 'wait-timeout',
    category: 'timeout',
    recovery: 'wait',
    message: 'Operation confirmation is still unresolved.',
  })
}
