import { createListeners } from '@/lib/state/listeners'
import { debugLog } from '@/lib/telemetry/debugLog'

export type StudyChange = {
  /**
   * `scope`: anything may have changed. The others name their words: what is cached of them
   * (`content`), whether they are saved (`saved`), their mastery or progress (`state`).
   */
  kind: 'scope' | 'content' | 'saved' | 'state'
  spaceId?: string
  identityIds?: readonly string[]
  /** The support language concerned. */
  language?: string
  /** Ties the change to the learner's action in the development log. */
  traceIds?: readonly string[]
}

const listeners = createListeners<[change: StudyChange]>()
const batches = new Map<string, { depth: number; changed: boolean }>()

export const subscribeStudyChanges = listeners.subscribe

/** Tells the readers of study data, before it returns, what a writer has changed. */
export function publishStudyChange(change: StudyChange): void {
  const { kind, language, traceIds } = change
  if (kind !== 'scope' && !change.identityIds?.length) return
  const batch =
    language && (kind === 'scope' || kind === 'content') ? batches.get(language) : undefined
  if (batch) {
    batch.changed = true
    return
  }
  if (traceIds?.length) {
    const listenerCount = listeners.size
    debugLog('study_flow', 'change_published', { traceIds, listenerCount, kind })
  }
  listeners.notify(change)
}

/** Folds all content changes of one language that happen meanwhile into one at the end. */
export async function batchStudyContent<T>(language: string, work: () => Promise<T>): Promise<T> {
  const batch = batches.get(language) ?? { depth: 0, changed: false }
  batches.set(language, batch)
  batch.depth += 1
  try {
    return await work()
  } finally {
    batch.depth -= 1
    if (batch.depth === 0) {
      batches.delete(language)
      if (batch.changed) publishStudyChange({ kind: 'scope', language })
    }
  }
}
