import { ensureStudyEntries } from '@/dictionary/store/studyEntries'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { loadContentLanguages } from '@/learning/content/contentRequests'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'

/** What a saved word refers to. */
export type NeededContent =
  { spaceId: string; clipId: string } | { spaceId: string; wordId: string }

/**
 * Whether the server has just been asked for this, so that what the device still lacks doesn't exist.
 * If not, it is asked now, behind the caller.
 */
export function wasRequested(needed: NeededContent): boolean {
  const client = getSessionQueryClient()
  const queryKey = [...requestsKey(), needed]
  if (client.getQueryState(queryKey)?.status === 'success') return true
  client
    .query({
      queryKey,
      queryFn: () => request(needed).then(() => true),
      retry: false,
      networkMode: 'always',
    })
    .catch(() => {}) // whoever needs it tries again
  return false
}

/** Once a word is saved. What it refers to may be trimmed from the device, and then be needed again. */
export function forgetRequest(needed: NeededContent): void {
  getSessionQueryClient().removeQueries({ queryKey: [...requestsKey(), needed], exact: true })
}

/** Names the latest requests that were answered. Waits until none is under way. */
export async function answeredRequests(): Promise<string[]> {
  const requests = getSessionQueryClient().getQueryCache().findAll({ queryKey: requestsKey() })
  await Promise.allSettled(requests.map(({ promise }) => promise))
  return requests.filter(({ state }) => state.status === 'success').map((one) => one.queryHash)
}

const requestsKey = () => ['saved-word-content', ...queryOwner()]

async function request(needed: NeededContent): Promise<void> {
  const { spaceId } = needed
  if ('clipId' in needed) return ensureClipContent(spaceId, [needed.clipId])
  const { supportLanguage } = await loadContentLanguages(spaceId)
  await ensureStudyEntries([needed.wordId], supportLanguage)
}
