/*
 * Gives each server endpoint used here a typed function, and turns its answer into a value, a sign
 * that nothing changed, or an error. Requests run through the shared client, which adds the
 * language and token and ties them to the signed-in account; files of the media worker bypass it.
 * The helper around a request decides how the answer is read: `unwrap` demands a body,
 * `conditional` leaves the value undefined on a 304, and `changed` returns null there. Bodies come
 * back unchecked, so callers have to validate them.
 */
import { interfaceLanguage } from '@/i18n/translator'
import { AppApiError } from '@/lib/errors/requestErrors'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { httpFetch, timedFetch } from '@/lib/http/httpFetch'
import { clipDeliveryHeaders } from '@/lib/http/playbackSource'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import {
  AuthenticationRequiredError,
  changed,
  conditional,
  etagOf,
  http,
  idempotent,
  problemOf,
  unlessChanged,
  unwrap,
} from './apiClient'

/**
 * The two outcomes without a snapshot are normal results that the caller has to handle. Other
 * refusals are thrown.
 */
export type WordbookResult =
  | { kind: 'unchanged' }
  | { kind: 'retired' }
  | { kind: 'snapshot'; value: unknown; etag: string | undefined }

type Signal = AbortSignal | undefined

/**
 * Takes the place of the client's default fetch for single requests that need more time: 60
 * seconds instead of 15, as the tests have it.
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

  refreshClipPlayback: async (clipIds: readonly string[], signal?: Signal) =>
    unwrap(await http.POST('/v1/me/access/clip-playback', { body: { clipIds }, signal })),

  // The path takes its id from the body, so the two can't name different exercises. The key has to
  // stay the same when a report is sent again, or the server can't tell the repeat from a second
  // report.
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

  // The default owner is read at the moment of the call. A caller that noted the owner earlier
  // passes it in, and the call rejects without a request if the account has changed since.
  getAiConsent: async (owner: string = accessTokenOwner(), signal?: Signal) => {
    requireOwner(owner)
    return unwrap(await http.GET('/v1/me/ai-consent', { signal }))
  },

  // The owner check matters even more here: consent that one learner gave must not be stored for
  // the next one.
  setAiConsent: async (version: string, accepted: boolean, owner: string = accessTokenOwner()) => {
    requireOwner(owner)
    return unwrap(await http.PUT('/v1/me/ai-consent', { body: { version, accepted } }))
  },

  // Without an etag the header is undefined and the client leaves it out, so the full list is
  // asked for. An undefined value in the result means that the caller's copy still holds.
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

  // Sends the wanted state and not a toggle, so a repeated call asks for the same outcome.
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

  // Null means that the caller's copy is still good. The etag comes before the signal here, unlike
  // in `listClipSaves` and `learningGrowth`.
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

  // On a 304 the result still carries the etag, as in an undefined value beside `"n"`.
  learningGrowth: async (space: string, signal?: Signal, etag?: string) =>
    conditional(
      await http.GET('/v1/learning-spaces/{space}/growth', {
        params: { path: { space }, header: unlessChanged(etag) },
        signal,
      }),
    ),

  // Repeats of a transaction need the same key with the same body. A success without a body counts
  // as a failure, because `unwrap` finds no data in it.
  commitStateTransaction: async (idempotencyKey: string, body: object, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/state/transactions', {
        params: { header: idempotent(idempotencyKey) },
        body,
        signal,
      }),
    ),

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
    // Read from the raw response, since `conditional` passes on just the value and the etag. It is
    // therefore reported for a 304 as well, if the server sends it.
    const asOf = result.response.headers.get('x-snapshot-as-of') ?? undefined
    return { ...conditional(result), asOf }
  },

  // The event's own id serves as the key, so an event keeps its identity however often it is sent,
  // provided the caller doesn't make a new id for a retry.
  recordLearningEvent: async (space: string, event: { eventId: string }, signal?: Signal) =>
    unwrap(
      await http.POST('/v1/learning-spaces/{space}/learning-events', {
        params: { path: { space }, header: idempotent(event.eventId) },
        body: event,
        signal,
      }),
    ),

  // The key is a separate argument because the body is opaque here and offers no id to take it
  // from.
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

  // There is no signal to pass, so a caller can't call off a revision under way. The client still
  // ties it to the account.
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
    // Success is a 204 without a body, which `unwrap` would throw on. With any other status it
    // throws the refusal, or lets a body pass that is then dropped.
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

  // This path is public, so languages can be listed before anyone has signed in.
  languages: async (supportLanguage?: string, etag?: string, signal?: Signal) => {
    const result = changed(
      await http.GET('/v1/languages', {
        params: { query: { supportLanguage }, header: unlessChanged(etag) },
        signal,
      }),
    )
    // A null result, for an unchanged list, passes through as it is. Otherwise the body is
    // narrowed to its `languages` field, which is undefined if the body is null or lacks it, and
    // the etag is kept.
    return result && { ...result, value: (result.value as { languages?: unknown })?.languages }
  },

  // Also a public path. For `zh-CN` the support language is left out of the query; for `en` the
  // query is `contract=1&supportLanguage=en`. The default is read at each call, so it follows a
  // change of the interface language.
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

  // Unlike languages and the course release, the catalog is not a public path and needs a
  // signed-in account.
  catalog: async (etag?: string, signal?: Signal) =>
    changed(
      await http.GET('/v1/content/catalog', { params: { header: unlessChanged(etag) }, signal }),
    ),

  wordbook: async (wordbook: string, etag?: string, signal?: Signal): Promise<WordbookResult> => {
    const result = await http.GET('/v1/content/wordbooks/{wordbook}', {
      params: { path: { wordbook }, header: unlessChanged(etag) },
      signal,
    })
    const { status } = result.response
    if (status === 304) return { kind: 'unchanged' }
    // Both the status and the code are needed: a bare 404 may come from something other than a
    // missing wordbook. This must stand before `unwrap`, which would throw for it.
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

/**
 * Ends the session on the server, and tells whether it was alive. Nothing to do when it has ended
 * already, or when nobody is signed in.
 */
export async function endCurrentSession(): Promise<boolean> {
  // Without an account or a token the client throws before sending, and the catch below turns that
  // into false. AuthenticationRequiredError is covered too, as it extends the class that is tested
  // there.
  try {
    const { response, error } = await http.DELETE('/v1/me/session')
    // 204 means that the session was alive and is now ended, 401 that it was over before. Anything
    // else is thrown, even a 200, and `unwrap` is of no use here because a 204 has no data.
    if (response.status === 204 || response.status === 401) return response.status === 204
    throw new AppApiError(response, problemOf(error))
  } catch (error) {
    // The error thrown a few lines above lands here as well, and is passed on.
    if (error instanceof AccountStateUnavailableError) return false
    throw error
  }
}

/**
 * Compares the owner at this moment alone. A change of account during the request is caught by the
 * client, which ends the work with its account.
 */
function requireOwner(owner: string): void {
  if (owner !== accessTokenOwner()) throw new AuthenticationRequiredError()
}
