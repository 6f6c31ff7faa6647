/*
 * Derives course progress from two sources: the server's records, cached under a key of their own,
 * and the completions still queued on the device. A progress read starts a fetch of the records if
 * they are stale, merges in the queue and turns the result into progress. The progress is thus a
 * second cache on top of the records, and has to be invalidated whenever the records or the queue
 * change.
 */
import type { QueryClient } from '@tanstack/react-query'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import type { CourseProgress } from '@/course/model/courseProgress'
import { learningOperationContracts } from '@/lib/operationContracts'
import { appApi } from '@/lib/app-api/appApi'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { AccountStateUnavailableError, runAccountOperation } from '@/lib/query/accountState'
import { asRecord, isFilled } from '@/lib/valueChecks'
import { accountOfScope, pendingCourseCompletions, saveCourseCompletion } from './courseCompletions'
import {
  courseAccountScope,
  courseProgressFromRecords,
  courseProgressKey,
  courseRecordsKey,
  mergeCourseRecords,
  type CourseRecord,
} from './courseRecords'

const { staleTime } = learningOperationContracts.listCourseProgress.resource

export const courseProgressQuery = (scope: string) => ({
  queryKey: courseProgressKey(scope),
  // Has to run offline too, because the cached records and the queue can answer without a network.
  // Hence the network mode below, without which the query would pause.
  queryFn: ({ signal }: { signal: AbortSignal }) => readCourseProgress(scope, signal),
  staleTime,
  networkMode: 'always' as const,
  meta: { languageIndependent: true },
})

/** Null when the scope names no space. */
export async function readCourseProgress(
  scope: string,
  signal?: AbortSignal,
): Promise<CourseProgress | null> {
  if (!courseAccountScope(scope)) return null
  return courseProgressFromRecords(await readAccountCourseRecords(scope, signal))
}

/** The server's records with the queued ones. Once there is a list, the network isn't waited for. */
export async function readAccountCourseRecords(
  scope: string,
  signal?: AbortSignal,
): Promise<CourseRecord[]> {
  const space = courseAccountScope(scope)
  if (!space) throw new AccountStateUnavailableError()
  return runAccountOperation(async (lease) => {
    // Refuses a scope of another account before anything is fetched or read for it.
    accountOfScope(scope)
    const client = getSessionQueryClient()
    const cached = () => client.getQueryData<CourseRecord[]>(courseRecordsKey(scope))
    // The error becomes a value, because with a cached list nobody awaits this promise, and a
    // failure would be an unhandled rejection.
    const fetching = client.fetchQuery(courseRecordsQuery(client, { scope, space })).then(
      () => null,
      (error: Error) => error,
    )
    // With a cached list the read goes on at once, and what the fetch brings is seen by a later
    // read.
    const failure = cached() ? null : await fetching
    // Only a recoverable network error lets the queue stand in for the server. Any other error is
    // thrown, even when lessons are queued.
    if (failure && !isRecoverableNetworkError(failure)) throw failure
    const queued = await pendingCourseCompletions(scope)
    lease.assertCurrent()
    // An empty result would look like a learner who has finished nothing. The cache is asked
    // again, since a confirmed completion may have filled it during the waits.
    if (failure && !cached() && queued.length === 0) throw failure
    return mergeCourseRecords(
      cached() ?? [],
      queued.map(({ lessonId, attempt, completedAt }) => ({ lessonId, attempt, completedAt })),
    )
  }, signal)
}

export async function refreshCourseProgress(scope: string, client: QueryClient): Promise<void> {
  if (!courseAccountScope(scope)) return
  // Nothing observes the records, so this only marks them stale. It comes first so that the
  // progress read started by the next line fetches them anew.
  await client.invalidateQueries({ queryKey: courseRecordsKey(scope), exact: true })
  await client.invalidateQueries({ queryKey: courseProgressKey(scope), exact: true })
}

export async function recordCourseCompletion(
  scope: string,
  lessonId: string,
  attempt: CourseAttempt,
  client: QueryClient,
): Promise<void> {
  // Only the save is awaited, so the caller learns of its failure but doesn't wait for any
  // refresh.
  await saveCourseCompletion(scope, lessonId, attempt)
  // With no progress cached, the records are marked stale as well. Otherwise a new read of the
  // queue is enough.
  if (!client.getQueryData(courseProgressKey(scope))) void refreshCourseProgress(scope, client)
  // What is cached lacks the completion, which a screen that begins anew has only from there.
  else void client.invalidateQueries({ queryKey: courseProgressKey(scope), exact: true })
}

function courseRecordsQuery(
  client: QueryClient,
  { scope, space }: { scope: string; space: string },
) {
  const queryKey = courseRecordsKey(scope)
  return {
    queryKey,
    // The result joins the answer with the cached list, so a cached lesson that the answer lacks
    // is kept.
    async queryFn({ signal }: { signal: AbortSignal }) {
      const { items } = asRecord(await appApi.listCourseProgress(space, signal))
      // One malformed record rejects the whole answer, and the list cached before stays as it was.
      if (!Array.isArray(items) || !items.every(isCourseRecord)) {
        throw new Error('Invalid course progress.')
      }
      // An answer may be older than a completion that was confirmed meanwhile.
      return mergeCourseRecords(items, client.getQueryData<CourseRecord[]>(queryKey) ?? [])
    },
    staleTime,
    gcTime: Infinity, // nothing observes it, and offline it is all there is
    networkMode: 'always' as const,
  }
}

/** The attempt is checked where progress is restored. */
function isCourseRecord(value: unknown): value is CourseRecord {
  const { lessonId, completedAt, updatedAt } = asRecord(value)
  return [lessonId, completedAt, updatedAt].every(isFilled)
}
