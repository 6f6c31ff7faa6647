import { errorText } from '@/lib/errors/errorText'
import { currentAccountId } from '@/lib/http/accessTokens'
import { resourceVersionsOf } from '@/lib/replica/resourceVersions'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import type { Stop } from '@/lib/state/stateScope'
import { debugLog } from '@/lib/telemetry/debugLog'
import type { SqlDatabase } from '@/platform/sql/contract'
import { loadClipVersions, recordClipVersions, type ClipVersionRow } from './clipVersions'
import {
  claimContentVersions,
  clearContentVersions,
  connectContentVersions,
  openContentVersions,
  subscribeToClips,
} from './contentVersionsDatabase'

const startsAndStops = createTaskQueue()
let stopCurrent: Stop = () => {}

/**
 * Streams the versions of every cached clip into the replica, so that a clip that was changed or
 * withdrawn isn't shown as it was. Ends the observer before it. Failures never reach the learner.
 */
export function observeClipVersions(accountId: string | null, active: boolean): Stop {
  stopCurrent()
  if (!active || !accountId) return () => {}
  let stopped = false
  let cleanUp: (() => Promise<void>) | undefined
  const isWanted = () => !stopped && currentAccountId() === accountId

  startsAndStops.add(async () => {
    if (!isWanted()) return
    await initializeUserData()
    const database = await openContentVersions()
    await claimContentVersions(database, accountId)
    if (isWanted()) cleanUp = watch(database, isWanted)
  })
  stopCurrent = () => {
    if (stopped) return
    stopped = true
    startsAndStops.add(async () => cleanUp?.())
  }
  return stopCurrent
}

/** For signing out, and for clearing the learner's data. */
export async function clearClipVersionSync(): Promise<void> {
  stopCurrent()
  await startsAndStops.drained()
  await clearContentVersions(await openContentVersions())
}

function watch(database: SqlDatabase, isWanted: () => boolean): () => Promise<void> {
  const tasks = createTaskQueue()
  const mirror = async () => {
    if (isWanted()) await mirrorVersions(database, isWanted)
  }
  const reconcile = async () => {
    if (!isWanted()) return
    const cached = await powerSyncDatabase.getAll<{ clip_id: string }>(
      'SELECT DISTINCT clip_id FROM cache_space_clip_materials',
    )
    if (!isWanted()) return
    await subscribeToClips(database, new Set(cached.map(({ clip_id }) => clip_id)), isWanted)
    await mirror()
    if (!isWanted()) return
    await (cached.length > 0 ? connectContentVersions(database) : database.disconnect())
  }
  const follow = (source: SqlDatabase, table: string, task: Task) =>
    source.onChange({ onChange: () => tasks.add(task) }, { tables: [table], throttleMs: 0 })
  const stops = [
    follow(powerSyncDatabase, 'cache_space_clip_materials', reconcile),
    follow(database, 'clip_content_versions', mirror),
  ]
  tasks.add(reconcile)
  return async () => {
    for (const stop of stops) stop()
    await database.disconnect() // first, for a task may wait for a connection that never comes
    await tasks.drained()
  }
}

async function mirrorVersions(database: SqlDatabase, isWanted: () => boolean): Promise<void> {
  const rows = await database.getAll<ClipVersionRow>('SELECT * FROM clip_content_versions')
  const streamed = rows.filter(({ revision }) => Number.isSafeInteger(revision) && revision >= 1)
  if (streamed.length === 0 || !isWanted()) return
  await powerSyncDatabase.writeTransaction(async (transaction) => {
    if (!isWanted()) return
    const known = await loadClipVersions(
      transaction,
      streamed.map(({ id }) => id),
    )
    const news = streamed.flatMap(({ id, revision, available, resources }) => {
      const stored = known.get(id)
      if (stored && stored.revision > revision) return []
      // Only a later revision brings a withdrawn clip back.
      const staysWithdrawn = stored?.revision === revision && stored.available === 0
      const isAvailable = available === 1 && !staysWithdrawn
      return [{ id, revision, available: isAvailable, resources: resourceVersionsOf(resources) }]
    })
    await recordClipVersions(transaction, known, news)
  })
}

type Task = () => Promise<void>

/** Runs tasks one after another. One that is waiting already isn't added again. */
function createTaskQueue() {
  const waiting = new Set<Task>()
  let tail = Promise.resolve()
  return {
    add(task: Task): void {
      if (waiting.has(task)) return
      waiting.add(task)
      const run = () => {
        waiting.delete(task)
        return task()
      }
      tail = tail
        .then(run)
        .catch((error) =>
          debugLog('content-versions', 'sync deferred', { reason: errorText(error) }),
        )
    },
    drained: () => tail,
  }
}
