import { abortError } from '@/lib/errors/abortError'
import { RequestTimeoutError } from '@/lib/errors/requestErrors'
import { createListeners } from '@/lib/state/listeners'
import { observeRequest, type RequestObservation } from '@/lib/telemetry/requestObservation'
import { REQUEST_TIMEOUT_MS } from './httpFetch'

export type AccessTokenProvider = (options?: {
  skipCache: boolean
}) => Promise<string | null> | string | null

type Binding = {
  provider: AccessTokenProvider
  accountId: string | null
  sessionId: string | null
  previousAccountId: string | null
}

let binding: Binding | undefined
const ownerListeners = createListeners()

/**
 * Says who is signed in and how their tokens are got. The newest binding holds; the returned
 * function ends it, and does nothing once another has taken its place.
 */
export function bindAccessTokenProvider(
  provider: AccessTokenProvider,
  accountId: string | null,
  sessionId: string | null,
  externalId: string | null,
): () => void {
  const moved = Boolean(accountId) && externalId !== accountId
  const bound = { provider, accountId, sessionId, previousAccountId: moved ? externalId : null }
  binding = bound
  ownerListeners.notify()
  return () => {
    if (binding !== bound) return
    binding = undefined
    ownerListeners.notify()
  }
}

export const currentAccountId = (): string | null => binding?.accountId ?? null
export const currentSessionId = (): string | null => binding?.sessionId ?? null

/** An id under which data of this account may still be stored on the device. */
export const previousClerkAccountId = (): string | null => binding?.previousAccountId ?? null

/** A text that is another one as soon as the account or the session is. */
export const accessTokenOwner = (): string =>
  JSON.stringify([currentAccountId(), currentSessionId()])

/** Called at every binding, also when the same owner is bound again: compare the owner. */
export const subscribeAccessTokenOwner = ownerListeners.subscribe

export type AccessTokenOptions = {
  signal?: AbortSignal | null
  timeoutMs?: number
  /** The request that needs the token. The wait is timed as a part of it. */
  observation?: RequestObservation
  /** Asks for a token that hasn't been used yet. */
  skipCache?: boolean
}

/** The signed-in learner's token, or null when nobody is signed in or the owner changed meanwhile. */
export async function getAccessToken({
  signal,
  timeoutMs = REQUEST_TIMEOUT_MS.default,
  observation,
  skipCache = false,
}: AccessTokenOptions = {}): Promise<string | null> {
  const own = observation ? undefined : observeRequest({ kind: 'credentials' }, 'credentials')
  const observed = observation ?? own
  observed?.phase('credentials', { waitBudgetMs: timeoutMs })
  const owner = accessTokenOwner()
  try {
    if (signal?.aborted) throw abortError(CANCELLED)
    const provider = binding?.provider
    const token = provider
      ? await waitForToken({ provider: () => provider({ skipCache }), owner, signal, timeoutMs })
      : null
    const changed = accessTokenOwner() !== owner
    own?.complete(changed ? 'cancelled' : token === null ? 'unavailable' : 'complete')
    return token
  } catch (error) {
    own?.fail(error, { cancelled: signal?.aborted ?? false })
    throw error
  }
}

type TokenWait = {
  provider: AccessTokenProvider
  owner: string
  signal: AbortSignal | null | undefined
  timeoutMs: number
}

/** Ends with whatever comes first: the answer, another owner, the end of the time, or an abort. */
function waitForToken({ provider, owner, signal, timeoutMs }: TokenWait): Promise<string | null> {
  return new Promise((resolve, reject) => {
    let settled = false
    const isCurrent = () => accessTokenOwner() === owner
    const settle = (finish: () => void) => {
      if (settled) return
      settled = true
      clearTimeout(timer)
      signal?.removeEventListener('abort', abort)
      unsubscribe()
      finish()
    }
    const abort = () => settle(() => reject(abortError(CANCELLED)))
    const timer = setTimeout(
      () => settle(() => reject(new RequestTimeoutError(timeoutMs))),
      timeoutMs,
    )
    // A microtask later: a new binding of the same owner passes through an unbound moment.
    const unsubscribe = ownerListeners.subscribe(() =>
      queueMicrotask(() => {
        if (!isCurrent()) settle(() => resolve(null))
      }),
    )
    signal?.addEventListener('abort', abort)

    const ask = async () => {
      await Promise.resolve()
      if (settled || !isCurrent()) return null
      const token = await provider()
      return isCurrent() ? token : null
    }
    ask().then(
      (token) => settle(() => resolve(token)),
      (error) => settle(() => reject(error)),
    )
  })
}

const CANCELLED = 'Token request cancelled.'
