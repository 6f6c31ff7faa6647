import { loadCachedClipMaterials } from '@/learning/content/loadCachedClipMaterials'
import { learningVerticalPagination } from '@/learning/content/pagination'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { mediaResourcesStale, staleClipResources } from '@/learning/content/staleClipResources'
import { learningDay } from '@/learning/progress/learningDay'
import { subscribeWordEvents } from '@/learning/progress/learningEvents'
import { deviceAction } from '@/lib/actions/deviceActions'
import { currentAccountId } from '@/lib/http/accessTokens'
import type { PlaybackGrant } from '@/lib/http/playbackSource'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import { isReplicaOpen } from '@/lib/replica/openReplica'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { deleteOldReceipts } from '@/lib/device/deviceValues'
import { readStartCopy, writeStartCopy } from '@/lib/startup/startCopy'
import { deviceResourceBinding } from '@/lib/state/deviceResourceBinding'
import { asRecord, isRecord } from '@/lib/valueChecks'
import type { FeedEntry } from '../FeedEntry'
import type { FeedMode } from '../sessionState'
import { fetchFeedSelection, type FeedPullInput, type FeedSelection } from './fetchFeedSelection'

/** `selection` names the languages and wordbooks that the page was chosen for. */
type StoredFirstPage = { selection: string; page: FeedSelection }

/**
 * The day's first page: the one from last time while it still holds, so that the feed opens without
 * waiting for the server. Without a content key it is kept in memory only.
 */
export async function readFirstFeedPage(
  context: FeedPullInput['context'],
  contentKey: string | undefined,
  signal: AbortSignal,
): Promise<FeedSelection> {
  const { spaceId, requested } = context
  const selection = contentKey ?? ''
  const client = getSessionQueryClient()
  const key = memoryKey(spaceId)
  const seen = client.getQueryState<StoredFirstPage | null>(key)
  // Every write and every invalidation makes a new state object.
  const isUntouched = () => client.getQueryState(key) === seen

  // Before the replica is open, the page comes as it was. Its content is brought up to date then.
  const early = !seen && contentKey && !isReplicaOpen() ? readEarlyCopy(spaceId) : undefined
  const stored = early ?? (seen || !contentKey ? seen?.data : await readDeviceCopy(spaceId))
  if (stored?.selection === selection && !seen?.isInvalidated && holds(stored.page, requested)) {
    const items = early ? early.page.items : await withCachedMaterials(spaceId, stored.page.items)
    if (items.length > 0 && isUntouched()) return { ...stored.page, items }
  }

  const page = await fetchFeedSelection(context, null, signal)
  if (page.items.length > 0 && isUntouched()) {
    client.setQueryData<StoredFirstPage>(key, { selection, page })
    // The first clip doesn't wait for this.
    if (contentKey)
      void writeDeviceCopy(spaceId, { selection, page: withoutVocabulary(withoutTickets(page)) })
  }
  return page
}

export function invalidateLearningFeedFirstPage(spaceId: string): void {
  getSessionQueryClient().setQueryData(memoryKey(spaceId), null)
  void writeDeviceCopy(spaceId, null)
}

subscribeWordEvents((spaceId, { identityId }) =>
  omitFromLearningFeedFirstPage(spaceId, new Set([identityId])),
)

/**
 * The next start of the application goes on with the words that the learner hasn't met, and then with
 * the words after them, as this run would have.
 */
export function omitFromLearningFeedFirstPage(spaceId: string, met: ReadonlySet<string>): void {
  getSessionQueryClient().setQueryData(memoryKey(spaceId), null)
  void changeDeviceCopy(spaceId, ({ page, ...stored }) => {
    const items = page.items.filter(({ identity }) => !met.has(identity.identityId))
    return items.length > 0 ? { ...stored, page: { ...page, items } } : null
  })
}

/** Adds the words that `cursor` brought, unless the learner has left many behind unwatched. */
export function extendLearningFeedFirstPage(
  spaceId: string,
  cursor: string,
  next: FeedSelection,
): void {
  const { items, hasMore, cursor: nextCursor } = withoutTickets(next)
  void changeDeviceCopy(spaceId, (stored) => {
    const { page } = stored
    const follows = page.cursor?.remote === cursor
    if (!follows || page.items.length > learningVerticalPagination.pageSize) return stored
    const all = [...page.items, ...items]
    return { ...stored, page: { ...page, items: all, cursor: nextCursor, hasMore } }
  })
}

const memoryKey = (spaceId: string) => ['learning-feed-first', ...queryOwner(), spaceId]

function holds({ items, mode, daily, replica }: FeedSelection, requested: FeedMode): boolean {
  const now = Date.now()
  return (
    items.length > 0 &&
    mode === requested &&
    daily.day === learningDay(now, replica.timeZone) &&
    (!daily.nextReviewAt || Date.parse(daily.nextReviewAt) > now)
  )
}

/** The entries whose clips can still be played, with the materials as they are now. */
async function withCachedMaterials(spaceId: string, entries: readonly FeedEntry[]) {
  const clipIds = entries.map(({ clip }) => clip.clipId)
  const { bodies, heads } = await loadCachedClipMaterials(spaceId, clipIds)
  return entries.flatMap(({ identity, clip }): FeedEntry[] => {
    const { clipId } = clip
    const head = heads.get(clipId)
    const material = projectClipMaterial(clipId, bodies.get(clipId), identity.identityId, new Set())
    if (!material || head?.available === 0) return []
    if (mediaResourcesStale(staleClipResources(material.resourceVersions, head?.resources)))
      return []
    const playback = material.mediaDigest === clip.material.mediaDigest ? clip.playback : undefined
    return [{ identity, clip: { clipId, material, playback } }]
  })
}

/** Tickets never reach the disk. A view is kept, for it says that the clip needs a new one. */
function withoutTickets(page: FeedSelection): FeedSelection {
  const items = page.items.map((entry) => {
    const { playback } = entry.clip
    return withGrant(entry, playback?.view ? { ...playback, ticket: '', expiresAt: 0 } : undefined)
  })
  return { ...page, items }
}

/** No clip needs it, and 10,000 words are megabytes to write, and to read before the first frame. */
const withoutVocabulary = ({ replica, daily, ...page }: FeedSelection): FeedSelection => ({
  ...page,
  replica: { timeZone: replica.timeZone, mediaBaseUrl: replica.mediaBaseUrl },
  daily: { ...daily, introducedIdentityIds: [] },
})

const withGrant = (entry: FeedEntry, playback: PlaybackGrant | undefined): FeedEntry => ({
  ...entry,
  clip: { ...entry.clip, playback },
})

// The copy on the device only saves time: the feed does without it when it can't be had.

async function readDeviceCopy(spaceId: string): Promise<StoredFirstPage | null> {
  try {
    return await deviceCopy(spaceId).get()
  } catch {
    return null
  }
}

const readEarlyCopy = (spaceId: string) =>
  readStartCopy(
    'feed',
    (value): value is StoredFirstPage =>
      isRecord(value) && value.spaceId === spaceId && isStoredPage(value),
  )

const writeEarlyCopy = (spaceId: string, stored: StoredFirstPage | null) =>
  writeStartCopy('feed', stored && { spaceId, ...stored })

async function writeDeviceCopy(spaceId: string, stored: StoredFirstPage | null): Promise<void> {
  writeEarlyCopy(spaceId, stored)
  try {
    const copy = deviceCopy(spaceId)
    await copy.set(stored).commit()
    // Each word that is met changes the page, and leaves one.
    await deleteOldReceipts(deviceResourceBinding(copy).resource)
  } catch {
    // The next start asks the server.
  }
}

/** Builds on what is stored at that moment, which another tab may have changed. */
async function changeDeviceCopy(
  spaceId: string,
  change: (stored: StoredFirstPage) => StoredFirstPage | null,
): Promise<void> {
  const early = readEarlyCopy(spaceId)
  writeEarlyCopy(spaceId, early ? change(early) : null)
  try {
    const action = deviceAction({
      key: 'learning-feed-first.change',
      version: 1,
      resource: deviceCopy(spaceId),
      decode: () => null,
      reduce: (stored) => ({ value: stored && change(stored), result: null }),
      result: () => null,
    })
    await action.prepare(null).commit()
  } catch {
    await writeDeviceCopy(spaceId, null)
  }
}

const deviceCopy = (spaceId: string) =>
  accountDeviceSetting(currentAccountId() ?? '', {
    key: `learning-feed-first:${spaceId}`,
    defaultValue: null,
    decode(value) {
      if (value !== null && !isStoredPage(value)) throw new Error('Invalid stored learning feed.')
      return value as StoredFirstPage | null
    },
  })

function isStoredPage(value: unknown): value is StoredFirstPage {
  const { selection, page } = asRecord(value)
  return typeof selection === 'string' && Array.isArray(asRecord(page).items)
}
