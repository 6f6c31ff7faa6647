import { LocalizedError } from '@/lib/errors/errorMessage'
import { currentAccountId } from '@/lib/http/accessTokens'
import { AppApiError, isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { requestQuery } from '@/lib/query/requestQuery'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { loadSpaceLanguages } from '@/lib/replica/spaceLanguages'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'

let generation = 0

/** Rises when cached content is given up. What was asked for under an older one stores nothing. */
export const contentGeneration = (): number => generation

export function contentInvalidated(): void {
  generation += 1
}

/** The check that a content request runs after every wait, and inside its transaction. */
export function accountGuard(signal?: AbortSignal): () => void {
  const assertOwner = queryGuard(signal)
  const isSignedIn = currentAccountId() !== null
  const started = generation
  return () => {
    assertOwner()
    if (isSignedIn && generation === started) return
    throw new Error('Content request belongs to an ended account session.')
  }
}

/** Runs the task once for all who ask for this key meanwhile. */
export function single<T>(
  key: string,
  task: (signal: AbortSignal) => Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  return requestQuery(['content-request', ...queryOwner(), generation, key], task, signal)
}

/** Whether the server was out of reach, so that what is cached may stand in for its answer. */
export function canUseCachedContent(error: unknown): boolean {
  if (isRecoverableNetworkError(error)) return true
  if (!(error instanceof Error) || error instanceof AppApiError) return false
  return (
    ['TimeoutError', 'AbortError'].includes(error.name) ||
    /network|fetch failed|connection|abort|timed? ?out/i.test(error.message)
  )
}

export function requireSpaceUuid(spaceId: string): string {
  const space = decodePublicUuid(spaceId, 'spc_')
  if (!space) throw new Error('Invalid account learning-data identifier.')
  return space
}

/** The UUIDs of the ids that can be read, each once. */
export function distinctUuids(prefix: string, ids: Iterable<string>): string[] {
  return [...new Set([...ids].flatMap((id) => decodePublicUuid(id, prefix) ?? []))]
}

/** The language in which content is asked for, and the one that the space teaches. */
export async function loadContentLanguages(space: string) {
  await initializeUserData()
  const languages = await loadSpaceLanguages(powerSyncDatabase, space)
  if (!languages?.preferredLanguage) throw new LocalizedError('语言偏好尚未就绪，请重试。')
  const { targetLanguage, preferredLanguage } = languages
  return { targetLanguage, supportLanguage: effectiveSupportLanguage(preferredLanguage) }
}
