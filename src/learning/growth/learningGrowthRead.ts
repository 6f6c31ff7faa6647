/*
 * Builds the query for a learner's growth figures in one space. The server payload is loaded
 * through webAccountSnapshot, which gets callbacks to read the device copy, to load from the
 * server and to lay pending work over the result; the query function then turns what it read into
 * the growth snapshot. Loading revalidates with an etag where a tagged copy exists, and falls back
 * to a held copy on a recoverable network error. The device copy holds the server's payload
 * without pending work, so the overlay has to be projected again after a load.
 */
import type { QueryClient } from '@tanstack/react-query'
import { pendingCourseCompletions } from '@/learning/progress/courseCompletions'
import { WORD_TABLES } from '@/learning/progress/feedState'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { nextDayAsked } from '@/learning/progress/learningDay'
import { pendingLearningEvents } from '@/learning/progress/learningEvents'
import { learningOperationContracts } from '@/lib/operationContracts'
import { errorText } from '@/lib/errors/errorText'
import { appApi } from '@/lib/app-api/appApi'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { createQueryRead } from '@/lib/query/reads'
import { webAccountSnapshot } from '@/lib/query/webAccountSnapshot'
import { debugFail } from '@/lib/telemetry/debugLog'
import { toLearningGrowthSnapshot } from './buildLearningGrowthSnapshot'
import { growthSnapshotCache, type GrowthCopy } from './growthSnapshotCache'
import type { LearningGrowthPayload } from './LearningGrowthPayload'
import { projectPendingGrowthOverlay } from './projectPendingGrowthOverlay'

const { resource, scenarios } = learningOperationContracts.getLearningGrowth

export const learningGrowthRead = (userId: string, spaceId: string) =>
  createQueryRead({
    ...learningGrowthQuery(getSessionQueryClient(), userId, spaceId),
    resourcePolicy: scenarios.view.fields.read,
  })

export function learningGrowthQuery(client: QueryClient, userId: string, spaceId: string) {
  const snapshot = serverGrowth(userId, spaceId)
  return {
    queryKey: [PROGRESS_READS.profileGrowth, ...queryOwner(), spaceId],
    staleTime: resource.staleTime,
    networkMode: 'always' as const,
    meta: {
      tables: WORD_TABLES,
      languageIndependent: true,
      refreshAt: nextDayAsked,
      webAccountSnapshotSource: snapshot.source,
    },
    queryFn: async ({ signal }: { signal: AbortSignal }) =>
      toLearningGrowthSnapshot(await snapshot.read(client, signal)),
  }
}

/** The server's figures, with the lessons and events that still wait in the outbox. */
function serverGrowth(userId: string, spaceId: string) {
  const owner = queryOwner()
  const space = asUuid('spc_', spaceId)
  // Checked inside readLocal and load rather than here, so building the query without an account
  // doesn't throw; the failure comes out of the read instead.
  const requireAccount = (): GrowthOwner => {
    const [accountId] = owner
    if (!accountId || !space) throw new Error('A learning account is required.')
    return { accountId, space }
  }
  return webAccountSnapshot<LearningGrowthPayload, LearningGrowthPayload>({
    key: [PROGRESS_READS.growth, ...owner, spaceId],
    scope: space,
    tables: WORD_TABLES,
    staleTime: resource.staleTime,
    // The payload itself says when it goes out of date, apart from the stale time.
    outdatedAt: ({ nextRefreshAt }) => Date.parse(nextRefreshAt),
    async readLocal() {
      const copy = await readDeviceCopy(requireAccount())
      if (!copy) throw new Error('No cached learning growth snapshot.')
      return copy.value
    },
    load: async (signal, previous) => loadGrowth(requireAccount(), previous, signal),
    async project(payload) {
      // Pending work that can't be read counts as none, so the server's figures still show without
      // it.
      const [completions, events] = await Promise.all([
        pendingCourseCompletions(`${userId}:${spaceId}`).catch(() => []),
        pendingLearningEvents(spaceId).catch(() => []),
      ])
      return projectPendingGrowthOverlay(payload, completions, events)
    },
  })
}

type GrowthOwner = { accountId: string; space: string }

async function loadGrowth(
  owner: GrowthOwner,
  previous: GrowthCopy | undefined,
  signal: AbortSignal,
): Promise<GrowthCopy> {
  const guard = queryGuard(signal)
  // A previous copy with a tag is enough to revalidate, so the device is read only when there is
  // none.
  const stored = previous?.etag ? null : await readDeviceCopy(owner)
  guard()
  // A tag vouches only for the payload that it came with.
  const tagged = [previous, stored].find((copy) => copy?.etag)
  let answer
  try {
    answer = await appApi.learningGrowth(owner.space, signal, tagged?.etag)
  } catch (error) {
    // The guard comes before the fallback, so a read that it stops doesn't end with an old copy.
    guard()
    // The previous copy wins over the stored one here even without a tag, since a fallback needs
    // figures and not a tag.
    const held = previous ?? stored
    if (!held || !isRecoverableNetworkError(error)) throw error
    return held
  }
  guard()
  // An answer without a value means that the tagged payload still holds. It is returned as it was,
  // under the new tag if one came, and the device copy isn't written again.
  if (!answer.value) {
    if (!tagged) throw new Error('Learning growth returned 304 without a cached snapshot.')
    return { value: tagged.value, etag: answer.etag ?? tagged.etag }
  }
  const { value, etag } = answer
  const copy = { value: value as LearningGrowthPayload, ...(etag && { etag }) }
  await writeDeviceCopy(owner, copy)
  return copy
}

async function readDeviceCopy({ accountId, space }: GrowthOwner): Promise<GrowthCopy | null> {
  try {
    // A cache that fails to open or read is logged and treated as empty, so loading goes on to the
    // server.
    return await growthSnapshotCache(accountId, space).get()
  } catch (error) {
    debugFail('state', 'growth_cache_restore_failed', { reason: errorText(error) })
    return null
  }
}

async function writeDeviceCopy({ accountId, space }: GrowthOwner, copy: GrowthCopy) {
  try {
    // A failed write is logged and not thrown: the fresh figures are returned even when they
    // couldn't be stored.
    await growthSnapshotCache(accountId, space).set(copy).commit()
  } catch (error) {
    debugFail('state', 'growth_cache_persist_failed', { reason: errorText(error) })
  }
}
