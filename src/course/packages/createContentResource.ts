/*
 * Joins device storage, downloads and the query cache into one handle per content key. A read or
 * an early preparation runs prepareContent as a job of a WorkOwner and caches the result under the
 * preparation key, from which the read query takes its value. After a read, an update runs in the
 * background with 'refresh' priority, and its result is written over the read query. Phases
 * reported on the way land in a progress query of their own.
 */
import type { QueryClient } from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { getDeviceQueryClient } from '@/lib/query/client'
import { createQueryRead, type ReadContract } from '@/lib/query/reads'
import { StateRuntime } from '@/lib/state/stateRuntime'
import { contextScope } from '@/lib/state/stateScope'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { WorkOwner, type WorkPriority } from '@/lib/work/workScheduler'
import { CONTENT_PROGRESS_KEY, type ContentProgress } from '@/lib/query/contentProgress'
import { contentProgress } from './contentProgress'
import type { ContentPorts, ContentResourceSpec, PreparedContent } from './ContentResourceSpec'
import { prepareContent } from './prepareContent'

export type ContentResource<Value> = {
  /** Gives the copy at once, and looks for a newer one behind it. */
  read: ReadContract<PreparedContent<Value>>
  progress: ReadContract<ContentProgress>
  /** Fetches it ahead of time, when nothing more urgent is to be done. */
  prepare(): Promise<PreparedContent<Value>>
  /** Moves a queued download to the front, because the learner waits for it. */
  prioritize(): void
  update(options?: { force?: boolean }): Promise<PreparedContent<Value>>
}

const UPDATE_INTERVAL_MS = 60_000
/**
 * 'always' lets the queries run without a network, which they need because a copy may already be
 * on the device.
 */
const KEPT = { gcTime: Infinity, networkMode: 'always' } as const

const contentWork = new WorkOwner()
// Packages belong to the device, so their reads never end with an account.
const deviceLease = new StateRuntime(() => 'device').capture()

export function createContentResource<Value>(
  spec: ContentResourceSpec<Value>,
  ports: ContentPorts,
  {
    client = getDeviceQueryClient(),
    owner = contentWork,
  }: { client?: QueryClient; owner?: WorkOwner } = {},
): ContentResource<Value> {
  const { key } = spec
  const jobKey = `content:${key}`
  const readKey = ['content-resource', key]
  const progressKey = [CONTENT_PROGRESS_KEY, key]
  const preparationKey = ['content-preparation', key]
  const binding = {
    client,
    assertCurrent: deviceLease.assertCurrent,
    scope: contextScope(deviceLease),
  }

  const reportingPorts: ContentPorts = {
    ...ports,
    progress(progress) {
      client.setQueryData(progressKey, progress)
      debugLog('content', 'preparation_phase', progress)
    },
  }
  // All priorities share one query key, so while nothing is cached yet, a second call joins the
  // running fetch. With a cached result, 'prepare' and 'current' return it at once, but 'refresh'
  // has staleTime 0 and runs again.
  const prepare = (priority: WorkPriority) => {
    const refresh = priority === 'refresh'
    return client.fetchQuery({
      ...KEPT,
      queryKey: preparationKey,
      staleTime: refresh ? 0 : Infinity,
      queryFn({ signal }) {
        signal.addEventListener('abort', () => owner.cancel(jobKey))
        const previous = client.getQueryData<PreparedContent<Value>>(preparationKey)
        return owner.run(jobKey, priority, (job, leaveLane) => {
          if (refresh) leaveLane() // a slow download must not keep the screen from being renewed
          return prepareContent(spec, reportingPorts, { signal: job, refresh, previous })
        })
      },
    })
  }
  const prioritize = () => owner.promote(jobKey, 'current')

  async function update({ force = true } = {}) {
    // Has to finish first: a refresh begun during the first preparation would join that fetch and
    // take its result without a check of its own.
    await prepare('current')
    // Without force, a result 30 seconds old is returned as it is, and one 61 seconds old is
    // fetched again.
    const updated = await client.fetchQuery({
      ...KEPT,
      queryKey: ['content-update', key],
      staleTime: force ? 0 : UPDATE_INTERVAL_MS,
      retry: false,
      queryFn: () => prepare('refresh'),
    })
    // The read query has staleTime Infinity, so it would not pick up the newer package by itself.
    client.setQueryData(readKey, updated)
    return updated
  }

  const read = createQueryRead(
    {
      ...KEPT,
      queryKey: readKey,
      staleTime: Infinity,
      retry: false,
      queryFn: () => prepare('current'),
    },
    'local',
    binding,
  )
  const idle = contentProgress(key, 'idle')
  const progress = createQueryRead<ContentProgress>(
    {
      ...KEPT,
      queryKey: progressKey,
      staleTime: Infinity,
      initialData: idle,
      queryFn: () => client.getQueryData<ContentProgress>(progressKey) ?? idle,
    },
    'local',
    binding,
  )

  return {
    read: {
      ...read,
      async get(wait) {
        // A read can join a fetch that was queued as 'prepare', and joining alone doesn't raise
        // its priority.
        prioritize()
        const prepared = await read.get(wait)
        update({ force: false }).catch((error: unknown) =>
          debugFail('content', 'background_update_failed', { key, reason: errorText(error) }),
        )
        return prepared
      },
    },
    progress,
    prepare: () => prepare('prepare'),
    prioritize,
    update,
  }
}
