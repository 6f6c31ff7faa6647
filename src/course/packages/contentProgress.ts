import { errorText } from '@/lib/errors/errorText'
import { getDeviceQueryClient } from '@/lib/query/client'
import type { ContentPhase, ContentProgress } from './ContentResourceSpec'

export type ProgressDetails = Partial<Pick<ContentProgress, 'loaded' | 'total' | 'error'>>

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
  client.setQueryDefaults(['content-progress'], { gcTime: Infinity })
  const report = (phase: ContentPhase, details?: ProgressDetails) =>
    client.setQueryData(
      ['content-progress', key, 'projection', ...parts],
      contentProgress(key, phase, details),
    )
  report('installing')
  try {
    const result = await work()
    report('complete')
    return result
  } catch (error) {
    report('failed', { error: errorText(error) })
    throw error
  }
}
