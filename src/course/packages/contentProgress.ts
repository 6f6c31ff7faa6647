/*
 * Builds progress reports, and keeps the latest one for work on a package in the device's query
 * cache.
 */
import { errorText } from '@/lib/errors/errorText'
import { getDeviceQueryClient } from '@/lib/query/client'
import {
  CONTENT_PROGRESS_KEY,
  type ContentPhase,
  type ContentProgress,
} from '@/lib/query/contentProgress'

export type ProgressDetails = Partial<Pick<ContentProgress, 'loaded' | 'total' | 'error'>>

/**
 * Details come last and override the nulls. Each report starts afresh, so an earlier error or
 * count doesn't linger.
 */
export const contentProgress = (
  resource: string,
  phase: ContentPhase,
  details: ProgressDetails = {},
): ContentProgress =>
  Object.freeze({ resource, phase, loaded: null, total: null, error: null, ...details })

/** Runs work that turns a package into something else, and reports it like a preparation. */
export async function materializeContent<Result>(
  key: string,
  parts: readonly unknown[],
  work: () => Promise<Result>,
): Promise<Result> {
  const client = getDeviceQueryClient()
  // Set before the first report, so that its cache entry isn't collected while nobody observes it.
  client.setQueryDefaults([CONTENT_PROGRESS_KEY], { gcTime: Infinity })
  const report = (phase: ContentPhase, details?: ProgressDetails) =>
    client.setQueryData(
      [CONTENT_PROGRESS_KEY, key, 'projection', ...parts],
      contentProgress(key, phase, details),
    )
  report('installing')
  try {
    const result = await work()
    report('complete')
    return result
  } catch (error) {
    // The failure is recorded and then thrown on, so the caller still has to handle it.
    report('failed', { error: errorText(error) })
    throw error
  }
}
