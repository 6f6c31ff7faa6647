/*
 * Keeps a queue of finished lessons on the device and brings the cached course records up to date
 * once the server confirms one. A save checks that the scope belongs to the signed-in account and
 * names a space, then hands the completion to a deferred action. When that action submits
 * successfully, the completion goes straight into the cached records, and its confirmation starts
 * a refetch of the records and of the progress derived from them. Pending and refused entries are
 * kept per account, so callers narrow them to one scope.
 */
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { deferredAccountAction } from '@/lib/actions/deferredAccountActions'
import { learningOperationContracts } from '@/lib/operationContracts'
import { appApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import {
  courseAccountScope,
  courseProgressKey,
  courseRecordsKey,
  mergeCourseRecords,
  type CourseRecord,
} from './courseRecords'
import { GROWTH_READS, invalidateReads, PROGRESS_READS } from './invalidateReads'
import { signedInAccount } from './signedInAccount'

export type CourseCompletion = {
  scope: string
  space: string
  lessonId: string
  attempt: CourseAttempt
  completedAt: string
}

const { operation, scenarios } = learningOperationContracts.completeCourse

export const courseCompletionAction = deferredAccountAction<CourseCompletion>({
  key: operation,
  send: scenarios.submit.fields.send,
  decode: (input) => input as CourseCompletion,
  async submit({ scope, space, lessonId, attempt, completedAt }, id, signal) {
    await appApi.completeCourse(space, lessonId, id, { attempt, completedAt }, signal)
    if (signal.aborted) return
    // A scope without a cached list gets one with just this completion. It carries no `updatedAt`,
    // so the merge dates it by `completedAt`, and a newer record of the same lesson stays.
    getSessionQueryClient().setQueryData<CourseRecord[]>(courseRecordsKey(scope), (records = []) =>
      mergeCourseRecords(records, [{ lessonId, attempt, completedAt }]),
    )
  },
  // Taking the lesson again makes up for a run that the server refused.
  replaces: ({ scope, lessonId }, refused) =>
    scope === refused.scope && lessonId === refused.lessonId,
  onConfirmed: ({ scope }) => void refreshAfterCompletion(scope),
})

export async function saveCourseCompletion(
  scope: string,
  lessonId: string,
  attempt: CourseAttempt,
) {
  // Called only for its throw: nothing may be queued for an account other than the signed-in one.
  accountOfScope(scope)
  const space = courseAccountScope(scope)
  if (!space) throw new AccountStateUnavailableError()
  const completedAt = new Date().toISOString()
  const receipt = await courseCompletionAction.save({
    scope,
    space,
    lessonId,
    attempt,
    completedAt,
  })
  // Runs as soon as the completion is queued, without waiting for the server's confirmation.
  invalidateReads({ first: GROWTH_READS })
  return receipt
}

/** Finished on this device, and not with the server yet. */
export async function pendingCourseCompletions(scope: string): Promise<CourseCompletion[]> {
  // One account can have several spaces, and its queue holds the completions of them all, hence
  // the filter by scope.
  const entries = await courseCompletionAction.pending(accountOfScope(scope))
  return entries.map(({ input }) => input).filter((input) => input.scope === scope)
}

/** The whole queue of the scope's account, with what the server has refused. */
export const courseSubmissionResource = (scope: string) =>
  courseCompletionAction.read(accountOfScope(scope))

export async function retryCourseSubmissions(scope: string): Promise<void> {
  await courseCompletionAction.retryRejected(
    accountOfScope(scope),
    (input) => input.scope === scope,
  )
}

/** Throws unless the scope belongs to the signed-in account. */
export function accountOfScope(scope: string): string {
  const accountId = signedInAccount()
  // Cuts at the last colon because an account id may contain colons itself: "user:1:<space>"
  // belongs to "user:1".
  if (scope.slice(0, scope.lastIndexOf(':')) !== accountId) throw new AccountStateUnavailableError()
  return accountId
}

async function refreshAfterCompletion(scope: string): Promise<void> {
  const client = getSessionQueryClient()
  const records = { queryKey: courseRecordsKey(scope), exact: true }
  const refreshProgress = () =>
    client.invalidateQueries({ queryKey: courseProgressKey(scope), exact: true })
  invalidateReads({ first: GROWTH_READS })
  void refreshProgress()
  // A list that is on its way was asked for before the completion.
  const query = client.getQueryCache().find(records)
  // Waits for the older fetch to end, since the refetch below would otherwise join it and get its
  // outdated answer. Its failure doesn't matter here.
  if (query?.state.fetchStatus === 'fetching') await query.promise?.catch(() => {})
  // No screen observes the records, and by default only observed queries are refetched, hence
  // `all`.
  await client.invalidateQueries({ ...records, refetchType: 'all' }, { cancelRefetch: false })
  invalidateReads({ anywhere: [PROGRESS_READS.studyTime] })
  // The first refresh may have read the old list, so the progress is derived again from the
  // refetched one.
  await refreshProgress()
}
