import {
  AppApiError,
  isRecoverableNetworkError,
  NetworkRequestError,
  requireNetwork,
  RequestTimeoutError,
} from '@/lib/errors/requestErrors'
import { observeRequest, type RequestObservation } from '@/lib/telemetry/requestObservation'
import { fetch } from '@/platform/fetch'
import { isAppApiUrl } from './appApiUrl'

/** How long a request may take in all: the wait for the answer and the download of its body. */
export const REQUEST_TIMEOUT_MS = { default: 15_000, long: 60_000 } as const

/** A named budget, or milliseconds. */
export type RequestBudget = keyof typeof REQUEST_TIMEOUT_MS | number
export type HttpFetchOptions = RequestInit & {
  timeout?: RequestBudget
  /** Gets the body of a success piece by piece, as it arrives. */
  onChunk?: (chunk: Uint8Array) => void
}

export type ClientUpdateTransportHooks = {
  /** Headers that tell the server which build is asking. */
  getRequestHeaders?: (url: string) => Record<string, string | undefined> | undefined
  onPolicyRevision?: (revision: string) => void
  onUpgradeRequired?: (body: unknown) => void
}

let updateHooks: ClientUpdateTransportHooks | undefined
let transportFailureObserver: (() => void) | undefined
const observations = new WeakMap<Request, RequestObservation>()

export function registerClientUpdateTransportHooks(
  hooks: ClientUpdateTransportHooks | undefined,
): void {
  updateHooks = hooks
}

/** Hears of requests that found nobody at the other end. */
export function registerTransportFailureObserver(observer: (() => void) | undefined): void {
  transportFailureObserver = observer
}

/**
 * The way out for every request to our own services. The response comes with its whole body, so
 * reading it never waits for the network. An error status is a response, not a failure.
 */
export async function httpFetch(
  input: string | URL | Request,
  { timeout = 'default', signal, onChunk, ...options }: HttpFetchOptions = {},
): Promise<Response> {
  const observation =
    input instanceof Request
      ? observeHttpRequest(input)
      : observeRequest({ kind: 'http', url: String(input), method: options.method ?? 'GET' })
  try {
    requireNetwork()
  } catch (error) {
    observation.fail(error)
    throw error
  }

  const budgetMs = typeof timeout === 'number' ? timeout : REQUEST_TIMEOUT_MS[timeout]
  const caller = signal ?? (input instanceof Request ? input.signal : undefined)
  const deadline = startDeadline(budgetMs, caller)
  const request = deadline.signal
  const observeAbort = () =>
    observation.abortRequested({
      deadlineExpired: deadline.hasExpired(),
      scopeCancelled: caller?.aborted ?? false,
    })
  observation.phase('headers', { transportBudgetMs: budgetMs })
  if (request.aborted) observeAbort()
  request.addEventListener('abort', observeAbort)

  let response: Response | undefined
  try {
    const identified = attachClientIdentityHeaders(input, options)
    response = await fetch(identified.input, {
      ...identified.options,
      cache: 'no-store',
      signal: request,
    })
    observation.response(response)
    await bufferHttpResponse(response, request, response.ok ? onChunk : undefined)
    inspectUpdateResponse(response)
    observation.complete(response.status >= 400 ? 'refused' : 'complete')
    return response
  } catch (failure) {
    const cancelled = caller?.aborted ?? false
    const timedOut = deadline.hasExpired()
    const error = cancelled
      ? failure
      : classifyFailure(failure, { response, budgetMs: timedOut ? budgetMs : undefined })
    observation.fail(error, { cancelled, timedOut })
    const unreachable = error instanceof RequestTimeoutError || error instanceof NetworkRequestError
    if (!cancelled && unreachable) transportFailureObserver?.()
    throw error
  } finally {
    deadline.stop()
    request.removeEventListener('abort', observeAbort)
  }
}

/** A `fetch` with a budget, for clients that build their own requests. */
export function timedFetch(budget: RequestBudget = 'default') {
  return (input: Request): Promise<Response> => httpFetch(input, { timeout: budget })
}

/** The observation of this request; started when it is asked for first. */
export function observeHttpRequest(request: Request, route?: string): RequestObservation {
  let observation = observations.get(request)
  if (!observation) {
    const { url, method } = request
    observation = observeRequest({ kind: 'http', url, method, route })
    observations.set(request, observation)
  }
  return observation
}

/** Hands an observation on to the request that takes the place of the observed one. */
export function withHttpObservation(request: Request, observation: RequestObservation): Request {
  observations.set(request, observation)
  return request
}

/** Adds what the server wants to know of this build. Headers that the request has already stay. */
export function attachClientIdentityHeaders<Input extends string | URL | Request>(
  input: Input,
  options: RequestInit = {},
): { input: Input; options: RequestInit } {
  const request = input instanceof Request ? input : undefined
  const identity = updateHooks?.getRequestHeaders?.(request?.url ?? String(input))
  if (!identity) return { input, options }
  const headers = new Headers(request?.headers)
  new Headers(options.headers).forEach((value, name) => headers.set(name, value))
  for (const [name, value] of Object.entries(identity)) {
    if (value && !headers.has(name)) headers.set(name, value)
  }
  return { input, options: { ...options, headers } }
}

/**
 * Tells the update store what an answer says about this build. Pass `body` if it was read already.
 */
export function inspectUpdateResponse(response: Response, body?: unknown): void {
  // Only the app API speaks for this build. Responses made here have no address.
  if (!updateHooks || (response.url && !isAppApiUrl(response.url))) return
  const revision = response.headers.get('x-mivelo-policy-rev')?.trim()
  if (revision) updateHooks.onPolicyRevision?.(revision)
  const { onUpgradeRequired } = updateHooks
  if (response.status !== 426 || !onUpgradeRequired) return
  if (body !== undefined) {
    onUpgradeRequired(body)
    return
  }
  let copy: Response
  try {
    copy = response.clone()
  } catch {
    onUpgradeRequired({})
    return
  }
  void copy
    .json()
    .catch(() => ({}))
    .then(onUpgradeRequired)
}

/** Waits until the whole body is here. The response keeps it, unread. */
export async function bufferHttpResponse(
  response: Response,
  signal: AbortSignal,
  onChunk?: HttpFetchOptions['onChunk'],
): Promise<Response> {
  signal.throwIfAborted()
  if (!response.body) return response
  const reader = response.clone().body!.getReader()
  const cancel = () => {
    reader.cancel(signal.reason).catch(() => {})
    response.body?.cancel(signal.reason).catch(() => {})
  }
  signal.addEventListener('abort', cancel)
  try {
    for (let read = await reader.read(); !read.done; read = await reader.read())
      onChunk?.(read.value)
  } catch (error) {
    signal.throwIfAborted()
    throw error instanceof Error ? new NetworkRequestError(error) : error
  } finally {
    signal.removeEventListener('abort', cancel)
    reader.releaseLock()
  }
  signal.throwIfAborted()
  return response
}

type Failure = { response: Response | undefined; budgetMs: number | undefined }

/** Names a failure that the caller didn't ask for. `budgetMs` is given when it was used up. */
function classifyFailure(failure: unknown, { response, budgetMs }: Failure): unknown {
  const error = budgetMs === undefined ? failure : new RequestTimeoutError(budgetMs, failure)
  // The server has refused: that says more than the connection that broke afterwards.
  if (response && response.status >= 400) {
    return new AppApiError(response, undefined, { cause: error })
  }
  const named = error instanceof RequestTimeoutError || error instanceof NetworkRequestError
  const transport = error instanceof Error && !named && isRecoverableNetworkError(error)
  return transport ? new NetworkRequestError(error) : error
}

/** A signal that fires when the time is up or the caller gives up. */
function startDeadline(milliseconds: number, caller: AbortSignal | undefined | null) {
  const controller = new AbortController()
  let expired = false
  const follow = () => controller.abort(caller?.reason)
  const timer = setTimeout(() => {
    expired = true
    controller.abort()
  }, milliseconds)
  if (caller?.aborted) follow()
  else caller?.addEventListener('abort', follow)
  return {
    signal: controller.signal,
    hasExpired: () => expired,
    stop() {
      clearTimeout(timer)
      caller?.removeEventListener('abort', follow)
    },
  }
}
