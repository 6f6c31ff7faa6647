/*
 * Sends the application's API requests through one openapi-fetch client and turns the results into
 * values or thrown errors. A call goes through `http`, which runs it as work of the signed-in
 * account unless its path is public; `onRequest` then adds the language and the token before the
 * timed fetch sends it. On the way back `unwrap` yields the body or throws, while `conditional`
 * and `changed` first set a 304 apart. `audioIndex` goes around all of this and hands back the
 * bare Response. The API address is read as the module loads, so the configuration has to be in
 * place by then.
 */
import createClient, { type Client, type Middleware } from 'openapi-fetch'
import { appEnvironment } from '@/config/appEnvironment'
import { interfaceLanguage } from '@/i18n/translator'
import { AccountStateUnavailableError, runAccountOperation } from '../state/accountState'
import { debugFail } from '../telemetry/debugLog'
import { accessTokenOwner, getAccessToken } from './accessTokens'
import { AppApiError, requireNetwork, type ApiProblem } from './errors'
import { httpFetch, observeHttpRequest, timedFetch, withHttpObservation } from './httpFetch'
import { clipDeliveryHeaders } from './playbackSource'

export { AppApiError }

/** No token could be had for a request that needs one. */
export class AuthenticationRequiredError extends AccountStateUnavailableError {
  /**
   * The parent class matters: `endCurrentSession` catches AccountStateUnavailableError and so
   * takes a missing token for "nobody is signed in".
   */
  constructor() {
    super()
    this.name = 'AuthenticationRequiredError'
  }
}

/** `value` is absent when the copy that the caller has is still good. */
export type ConditionalResult = { value: unknown; etag: string | undefined }
/**
 * An etag comes with a snapshot alone: after 'unchanged' the caller keeps the one it has, and
 * after 'retired' there is nothing left to compare.
 */
export type WordbookResult =
  | { kind: 'unchanged' }
  | { kind: 'retired' }
  | { kind: 'snapshot'; value: unknown; etag: string | undefined }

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
/**
 * The list exists at run time because `accountHttpPort` loops over it, and the types are derived
 * from it. A method has to be listed here to be wrapped.
 */
const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'HEAD', 'OPTIONS', 'TRACE'] as const
/**
 * Any string is accepted as a path, so the compiler does not notice a misspelt one.
 */
type Endpoints = Record<string, Record<Lowercase<(typeof METHODS)[number]>, Endpoint>>
type RequestClient = Client<Endpoints>
/**
 * A success carries `data` and a refusal `error`; both are undefined when the answer has no body,
 * and then `response` alone tells what happened.
 */
type RequestResult = { data?: unknown; error?: unknown; response: Response }
type Signal = AbortSignal | undefined

/**
 * Compared with the path template as written in the calls below, including /v1, not with the final
 * URL. Both the account wrapper and `onRequest` ask this set, so that a public path skips the
 * account and the token alike.
 */
const PUBLIC_PATHS = new Set(['/v1/courses/release', '/v1/languages'])
const isPublicPath = (path: string) => PUBLIC_PATHS.has(path)

/** Prepares a request on its way out: the learner's language, and their token where one is needed. */
export const onRequest: NonNullable<Middleware['onRequest']> = async ({ request, schemaPath }) => {
  // Begun outside the try block, so that the catch below can report any failure of the preparation
  // to it.
  const observation = observeHttpRequest(request, schemaPath)
  try {
    // Comes before the token, so that none is asked for when this check throws.
    requireNetwork()
    // Works on a copy that keeps what the call has set, such as the content type, If-None-Match or
    // Idempotency-Key.
    const headers = new Headers(request.headers)
    headers.set('Accept-Language', interfaceLanguage())
    if (!isPublicPath(schemaPath)) {
      // The signal of the request goes along, so the wait for a token can end with the request.
      const token = await getAccessToken({ signal: request.signal, observation })
      // Null and an empty string both count as no token, and the request is not sent.
      if (!token) throw new AuthenticationRequiredError()
      headers.set('Authorization', `Bearer ${token}`)
    }
    // The new Request takes over method, URL, body and signal from the old one and replaces the
    // headers. It is a different object, so the observation is handed on with it.
    return withHttpObservation(new Request(request, { headers }), observation)
  } catch (error) {
    // An aborted signal marks the failure as a cancellation. The error is thrown on, so the
    // caller's promise still rejects.
    observation.fail(error, { cancelled: request.signal.aborted })
    throw error
  }
}

/** Lets every request but the public ones run as work of the signed-in account, and end with it. */
export function accountHttpPort<Port extends Pick<RequestClient, (typeof METHODS)[number]>>(
  client: Port,
  isPublic: (path: string) => boolean,
): Port {
  type Send = (path: string, options?: { signal?: AbortSignal }) => Promise<unknown>
  const guarded = METHODS.map((method) => {
    const send = client[method].bind(client) as Send
    // A public path is sent with the caller's options untouched. For the others, the caller's
    // signal goes to `runAccountOperation`, and the signal that this gives back is used for
    // sending. It has to stand after `...options`, or the caller's own signal would win and the
    // request would not end with the account.
    const run: Send = (path, options) =>
      isPublic(path)
        ? send(path, options)
        : runAccountOperation(({ signal }) => send(path, { ...options, signal }), options?.signal)
    return [method, run]
  })
  // The later spread wins, so the wrapped methods replace the client's own; the rest of the client
  // is copied as it is.
  return { ...client, ...Object.fromEntries(guarded) }
}

/** The decoded body, or the refusal as an error. */
export function unwrap({ data, error, response }: RequestResult): unknown {
  // Compares with undefined because a JSON null is a valid body and is returned. A 204 has no data
  // and ends up as an error despite its success status, so calls that expect one must look at the
  // status first.
  if (data !== undefined) return data
  const failure = new AppApiError(response, problemOf(error))
  const { status, code, requestId } = failure
  // Each refusal that gets here is logged. Answers that are part of normal work, such as 304, are
  // therefore sorted out before `unwrap` is called.
  debugFail('api', 'request failed', { error: failure, status, code, requestId })
  throw failure
}

const client: RequestClient = createClient<Endpoints>({
  baseUrl: appEnvironment.apiBaseUrl,
  fetch: timedFetch('default'),
})
client.use({ onRequest })
/**
 * The calls below use this wrapper. A request made on `client` directly would get its token but
 * would not be tied to the account.
 */
const http = accountHttpPort(client, isPublicPath)
/**
 * Passed as `fetch` in a single call, it replaces the client's default there; feed pages, target
 * clips and materials use it.
 */
const long = timedFetch('long')

/** The learner's own data on the server. */
export const appApi = {
  learningFeedPage: async (body: object, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/me/learning-feed/pages', {
        params: { header: clipDeliveryHeaders },
        body,
        signal,
        fetch: long,
      }),
    ),

  // The path takes its id from the body, so the two cannot disagree. The client encodes it: 'c/1'
  // becomes c%2F1 and stays one segment.
  reportChallenge: async (
    body: { challenge: { card: { id: string } } },
    idempotencyKey: string,
    signal?: Signal,
  ) =>
    unwrap(
      await http.POST('/v1/challenges/{challenge}/reports', {
        params: { path: { challenge: body.challenge.card.id }, header: idempotent(idempotencyKey) },
        body,
        signal,
      }),
    ),

  // Without an owner the present one is filled in at the call, and the check passes. A caller that
  // noted the owner earlier should pass it, so that the request is refused if the account has
  // changed since.
  getAiConsent: async (owner: string = accessTokenOwner(), signal?: Signal) => {
    requireOwner(owner)
    return unwrap(await http.GET('/v1/me/ai-consent', { signal }))
  },

  setAiConsent: async (version: string, accepted: boolean, owner: string = accessTokenOwner()) => {
    requireOwner(owner)
    return unwrap(await http.PUT('/v1/me/ai-consent', { body: { version, accepted } }))
  },

  listClipSaves: async (space: string, signal?: Signal, etag?: string) =>
    conditional(
      await http.GET('/v1/learning-spaces/{space}/clip-saves', {
        params: { path: { space }, header: unlessChanged(etag) },
        signal,
      }),
    ),

  personalWordbookPronunciations: async (
    space: string,
    book: string,
    signal?: Signal,
    etag?: string,
  ) =>
    conditional(
      await http.GET('/v1/learning-spaces/{space}/personal-wordbooks/{book}/pronunciations', {
        params: { path: { space, book }, header: unlessChanged(etag) },
        signal,
      }),
    ),

  resolvePronunciation: async (body: object, signal?: Signal) =>
    unwrap(await http.POST('/v1/pronunciations/resolve', { body, signal })),

  preparePronunciations: async (items: readonly object[], signal?: Signal) =>
    unwrap(await http.POST('/v1/pronunciations/prepare', { body: { items }, signal })),

  getClipSave: async (space: string, clip: string, signal?: Signal) =>
    unwrap(
      await http.GET('/v1/learning-spaces/{space}/clips/{clip}/save', {
        params: { path: { space, clip } },
        signal,
      }),
    ),

  setClipSave: async (space: string, clip: string, saved: boolean, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/learning-spaces/{space}/clips/{clip}/save', {
        params: { path: { space, clip } },
        body: { saved },
        signal,
      }),
    ),

  getAccountBootstrap: async (signal?: Signal) =>
    unwrap(await http.GET('/v1/me/bootstrap', { signal })),

  // Here the etag comes before the signal, while `listClipSaves` and `learningGrowth` take it
  // last. A 304 gives null, not an object without a value.
  accountSettingsSnapshot: async (etag?: string, signal?: Signal) =>
    changed(await http.GET('/v1/me/settings', { params: { header: unlessChanged(etag) }, signal })),

  listCourseProgress: async (space: string, signal?: Signal) =>
    unwrap(
      await http.GET('/v1/learning-spaces/{space}/course-progress', {
        params: { path: { space } },
        signal,
      }),
    ),

  feedState: async (space: string, signal?: Signal) =>
    unwrap(
      await http.GET('/v1/learning-spaces/{space}/feed-state', {
        params: { path: { space } },
        signal,
      }),
    ),

  learningGrowth: async (space: string, signal?: Signal, etag?: string) =>
    conditional(
      await http.GET('/v1/learning-spaces/{space}/growth', {
        params: { path: { space }, header: unlessChanged(etag) },
        signal,
      }),
    ),

  commitStateTransaction: async (idempotencyKey: string, body: object, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/state/transactions', {
        params: { header: idempotent(idempotencyKey) },
        body,
        signal,
      }),
    ),

  // The optional arguments go by position, so a book without a language is asked for as ('s',
  // undefined, 'b'), which gives ?bookId=b: undefined query values are left out.
  studySnapshot: async (
    space: string,
    supportLanguage?: string,
    bookId?: string,
    signal?: Signal,
    etag?: string,
  ) => {
    const result = await http.GET('/v1/learning-spaces/{space}/study', {
      params: { path: { space }, query: { supportLanguage, bookId }, header: unlessChanged(etag) },
      signal,
    })
    const asOf = result.response.headers.get('x-snapshot-as-of') ?? undefined
    // `asOf` is returned for a 304 too, beside the absent value. A refusal throws in
    // `conditional`, so it never comes back as a snapshot.
    return { ...conditional(result), asOf }
  },

  // The event's own id is also its idempotency key, so a repeat has to carry the same `eventId` to
  // be recognised as the same event.
  recordLearningEvent: async (space: string, event: { eventId: string }, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/learning-spaces/{space}/learning-events', {
        params: { path: { space }, header: idempotent(event.eventId) },
        body: event,
        signal,
      }),
    ),

  completeCourse: async (
    space: string,
    lesson: string,
    idempotencyKey: string,
    body: object,
    signal?: Signal,
  ) =>
    unwrap(
      await http.PUT('/v1/learning-spaces/{space}/courses/{lesson}/completion', {
        params: { path: { space, lesson }, header: idempotent(idempotencyKey) },
        body,
        signal,
      }),
    ),

  authorizeCourse: async (lesson: string, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/me/access/courses/{lesson}', { params: { path: { lesson } }, signal }),
    ),

  revisePlaybackWindow: async (clip: string, body: object) =>
    unwrap(
      await http.POST('/v1/clips/{clip}/playback-window', { params: { path: { clip } }, body }),
    ),

  getClipReview: async (clip: string, signal?: Signal) =>
    unwrap(await http.GET('/v1/clips/{clip}/review', { params: { path: { clip } }, signal })),

  reviseClipQualification: async (clip: string, body: object): Promise<void> => {
    const result = await http.POST('/v1/clips/{clip}/qualification', {
      params: { path: { clip } },
      body,
    })
    // 204 is the expected success and has no body, which `unwrap` would take for a failure. Other
    // statuses go through it: a refusal throws, a body is dropped.
    if (result.response.status !== 204) unwrap(result)
  },

  initializeAccountLearning: async (body: object, signal?: Signal) =>
    unwrap(await http.POST('/v1/account/learning/initialize', { body, signal })),
}

/** What the server publishes for learners: words, clips, lessons, languages. */
export const contentApi = {
  /** A file of the media worker: plain, without an account, whatever its status. */
  audioIndex: (url: string, budgetMs: number, signal?: Signal, etag?: string) =>
    httpFetch(url, {
      timeout: budgetMs,
      signal,
      ...(etag && { headers: { 'If-None-Match': etag } }),
    }),

  searchDictionary: async (body: object, signal?: Signal) =>
    unwrap(await http.POST('/v1/dictionary/search', { body, signal })),

  languages: async (supportLanguage?: string, etag?: string, signal?: Signal) => {
    const result = changed(
      await http.GET('/v1/languages', {
        params: { query: { supportLanguage }, header: unlessChanged(etag) },
        signal,
      }),
    )
    // Null, for an unchanged list, passes straight through. Otherwise {languages: ['en']} becomes
    // the value ['en'] and the etag is kept; a null body gives an undefined value instead of
    // throwing.
    return result && { ...result, value: (result.value as { languages?: unknown })?.languages }
  },

  // The default language is read anew at each call. For zh-CN the parameter is left out, giving
  // ?contract=1; for 'en' it is ?contract=1&supportLanguage=en.
  courseRelease: async (etag?: string, signal?: Signal, language: string = interfaceLanguage()) =>
    changed(
      await http.GET('/v1/courses/release', {
        params: {
          query: { contract: 1, supportLanguage: language === 'zh-CN' ? undefined : language },
          header: unlessChanged(etag),
        },
        signal,
      }),
    ),

  catalog: async (etag?: string, signal?: Signal) =>
    changed(
      await http.GET('/v1/content/catalog', { params: { header: unlessChanged(etag) }, signal }),
    ),

  wordbook: async (wordbook: string, etag?: string, signal?: Signal): Promise<WordbookResult> => {
    const result = await http.GET('/v1/content/wordbooks/{wordbook}', {
      params: { path: { wordbook }, header: unlessChanged(etag) },
      signal,
    })
    // The two special answers are recognised before `unwrap`, which would log and throw them.
    const { status } = result.response
    if (status === 304) return { kind: 'unchanged' }
    // The status is not enough: a 404 with another code, or with a plain text body, goes on to
    // `unwrap` and is thrown.
    if (status === 404 && problemOf(result.error)?.code === 'RESOURCE_NOT_FOUND') {
      return { kind: 'retired' }
    }
    return { kind: 'snapshot', value: unwrap(result), etag: etagOf(result) }
  },

  entries: async (identityIds: readonly string[], supportLanguage: string, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/content/entries', { body: { identityIds, supportLanguage }, signal }),
    ),

  targetClips: async (
    space: string,
    limit: number,
    targets: readonly object[],
    supportLanguage: string,
    signal?: Signal,
  ) =>
    unwrap(
      await http.POST('/v1/learning-spaces/{space}/feed/horizontal', {
        params: { path: { space }, header: clipDeliveryHeaders },
        body: { limit, targets, supportLanguage },
        signal,
        fetch: long,
      }),
    ),

  materials: async (space: string, body: object, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/learning-spaces/{space}/materials', {
        params: { path: { space } },
        body,
        signal,
        fetch: long,
      }),
    ),
}

/** Ends the session on the server. Nothing to do when it has ended already, or when nobody is signed in. */
export async function endCurrentSession(): Promise<void> {
  try {
    const { response, error } = await http.DELETE('/v1/me/session')
    // 401 counts as success, since a session that the server no longer accepts has already ended.
    if (response.status === 204 || response.status === 401) return
    // `unwrap` would let a 200 with a body pass as success, so the error is built here. The catch
    // below throws it on.
    throw new AppApiError(response, problemOf(error))
  } catch (error) {
    // Swallows the errors that mean no account is available, the missing token among them. Others,
    // such as a refusal by the server, reach the caller.
    if (!(error instanceof AccountStateUnavailableError)) throw error
  }
}

const idempotent = (key: string) => ({ 'Idempotency-Key': key })
/**
 * An undefined header is not sent, so without an etag the request is a plain one.
 */
const unlessChanged = (etag: string | undefined) => ({ 'If-None-Match': etag })
const etagOf = ({ response }: RequestResult) => response.headers.get('etag') ?? undefined

/**
 * A 304 is checked first because it has no body and `unwrap` would throw. Its etag is still passed
 * on, so the caller can store a newer one.
 */
function conditional(result: RequestResult): ConditionalResult {
  const value = result.response.status === 304 ? undefined : unwrap(result)
  return { value, etag: etagOf(result) }
}

/**
 * Answers null for a 304, so the caller learns of no new etag in that case.
 */
function changed(result: RequestResult): ConditionalResult | null {
  return result.response.status === 304 ? null : conditional(result)
}

/**
 * Compares at the moment of the call. An account that changes later, with the request under way,
 * is the concern of `runAccountOperation`.
 */
function requireOwner(owner: string): void {
  if (owner !== accessTokenOwner()) throw new AuthenticationRequiredError()
}

/**
 * A refusal may be plain text, JSON null or nothing, none of which has fields to read; these
 * become undefined. An object is passed on with its fields unchecked.
 */
function problemOf(error: unknown): ApiProblem | undefined {
  return typeof error === 'object' && error !== null ? error : undefined
}
