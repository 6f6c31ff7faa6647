import createClient, { type Client, type Middleware } from 'openapi-fetch'
import { appEnvironment } from '@/config/appEnvironment'
import { interfaceLanguage } from '@/i18n/translator'
import { ContractError } from '@/lib/errors/contractFault'
import { AppApiError, requireNetwork, type ApiProblem } from '@/lib/errors/requestErrors'
import { getAccessToken } from '@/lib/http/accessTokens'
import { observeHttpRequest, timedFetch, withHttpObservation } from '@/lib/http/httpFetch'
import { AccountStateUnavailableError, runAccountOperation } from '@/lib/query/accountState'
import { debugFail } from '@/lib/telemetry/debugLog'

/** No token could be had for a request that needs one. */
export class AuthenticationRequiredError extends AccountStateUnavailableError {
  constructor() {
    super()
    this.name = 'AuthenticationRequiredError'
  }
}

/** `value` is absent when the copy that the caller has is still good. */
export type ConditionalResult = { value: unknown; etag: string | undefined }

// Bodies are typed by those who read them: what a server sends has to be checked there anyway.
type Endpoint = {
  parameters: {
    path?: Record<string, string>
    query?: Record<string, string | number | undefined>
    header?: Record<string, string | undefined>
  }
  requestBody?: { content: { 'application/json': object } }
  responses: { 200: { content: { 'application/json': unknown } } }
}
const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'HEAD', 'OPTIONS', 'TRACE'] as const
type Endpoints = Record<string, Record<Lowercase<(typeof METHODS)[number]>, Endpoint>>
type RequestClient = Client<Endpoints>
type RequestResult = { data?: unknown; error?: unknown; response: Response }

const PUBLIC_PATHS = new Set(['/v1/courses/release', '/v1/languages'])
const isPublicPath = (path: string) => PUBLIC_PATHS.has(path)

/** Prepares a request on its way out: the learner's language, and their token where one is needed. */
export const onRequest: NonNullable<Middleware['onRequest']> = async ({ request, schemaPath }) => {
  const observation = observeHttpRequest(request, schemaPath)
  try {
    requireNetwork()
    const headers = new Headers(request.headers)
    headers.set('Accept-Language', interfaceLanguage())
    if (!isPublicPath(schemaPath)) {
      const token = await getAccessToken({ signal: request.signal, observation })
      if (!token) throw new AuthenticationRequiredError()
      headers.set('Authorization', `Bearer ${token}`)
    }
    return withHttpObservation(new Request(request, { headers }), observation)
  } catch (error) {
    observation.fail(error, { cancelled: request.signal.aborted })
    throw error
  }
}

/** Lets every request but the public ones run as work of the signed-in account, and end with it. */
export function accountHttpPort<Port extends Pick<RequestClient, (typeof METHODS)[number]>>(
  client: Port,
  isPublic: (path: string) => boolean,
): Port {
  const guarded = METHODS.map((method) => {
    const send = checked(client[method].bind(client) as Send)
    const run: Send = (path, options) =>
      isPublic(path)
        ? send(path, options)
        : runAccountOperation(({ signal }) => send(path, { ...options, signal }), options?.signal)
    return [method, run]
  })
  return { ...client, ...Object.fromEntries(guarded) }
}

type Send = (
  path: string,
  options?: { signal?: AbortSignal; params?: { path?: object } },
) => Promise<unknown>

/** Gives a fault to the two failures that the client kit has none for. */
function checked(send: Send): Send {
  return async (path, options) => {
    // No escaping helps here: an address takes these as steps between folders, however they are written.
    if (Object.values(options?.params?.path ?? {}).some((id) => id === '.' || id === '..')) {
      throw new ContractError(INVALID_PATH)
    }
    try {
      return await send(path, options)
    } catch (error) {
      throw error instanceof SyntaxError ? new ContractError(INVALID_BODY) : error
    }
  }
}

const INVALID_PATH = {
  code: 'invalid-request-path',
  category: 'validation',
  recovery: 'change-input',
  message: 'An id in the request path is invalid.',
} as const

// Most likely the page of a hotel's network, and not our server's answer.
const INVALID_BODY = {
  code: 'invalid-response-body',
  category: 'network',
  recovery: 'retry',
  message: 'The response body is not JSON.',
} as const

/** The decoded body, or the refusal as an error. */
export function unwrap({ data, error, response }: RequestResult): unknown {
  if (data !== undefined) return data
  const failure = new AppApiError(response, problemOf(error))
  const { status, code, requestId } = failure
  debugFail('api', 'request failed', { error: failure, status, code, requestId })
  throw failure
}

const client: RequestClient = createClient<Endpoints>({
  baseUrl: appEnvironment.apiBaseUrl,
  fetch: timedFetch('default'),
})
client.use({ onRequest })

/** Requests to the app API, in the name of the signed-in account. */
export const http = accountHttpPort(client, isPublicPath)

export const idempotent = (key: string) => ({ 'Idempotency-Key': key })
export const unlessChanged = (etag: string | undefined) => ({ 'If-None-Match': etag })
export const etagOf = ({ response }: RequestResult) => response.headers.get('etag') ?? undefined

/** The answer to a request that said which copy the caller has. */
export function conditional(result: RequestResult): ConditionalResult {
  const value = result.response.status === 304 ? undefined : unwrap(result)
  return { value, etag: etagOf(result) }
}

/** The same, for callers that need nothing when their copy is still good. */
export function changed(result: RequestResult): ConditionalResult | null {
  return result.response.status === 304 ? null : conditional(result)
}

export function problemOf(error: unknown): ApiProblem | undefined {
  return typeof error === 'object' && error !== null ? error : undefined
}
