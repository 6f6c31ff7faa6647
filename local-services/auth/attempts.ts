import { authError } from './authError.ts'
import { newId } from './newId.ts'

const LIFETIME_MS = 60 * 60_000

/** Unfinished steps of signing in, in memory. After a restart the learner begins again. */
export function createAttempts<T extends object>(kind: string) {
  const attempts = new Map<string, { startedAt: number; attempt: T }>()

  return {
    start(attempt: T): string {
      for (const [id, { startedAt }] of attempts) {
        if (startedAt < Date.now() - LIFETIME_MS) attempts.delete(id)
      }
      const id = newId(kind)
      attempts.set(id, { startedAt: Date.now(), attempt })
      return id
    },
    get(id: string): T {
      const found = attempts.get(id)
      if (!found || found.startedAt < Date.now() - LIFETIME_MS) {
        throw authError(404, 'resource_not_found')
      }
      return found.attempt
    },
    end: (id: string) => void attempts.delete(id),
  }
}
