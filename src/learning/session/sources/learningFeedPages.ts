import { learningVerticalPagination } from '@/learning/content/pagination'
import { createPullPages } from '@/lib/query/pages/createPullPages'
import type { FeedEntry } from '../FeedEntry'
import { feedReadCatalog } from './feedReadCatalog'
import {
  fetchFeedSelection,
  FIRST_PULL,
  type FeedPullInput,
  type FeedSelection,
} from './fetchFeedSelection'
import { extendLearningFeedFirstPage, readFirstFeedPage } from './firstFeedPage'

export type WordSource = ReturnType<typeof createLearningFeedPages>

/** Where one session gets its words from, page by page. A pull's input is made when its read gets its turn. */
export function createLearningFeedPages(instanceId: string, spaceId: string, contentKey?: string) {
  return createPullPages<FeedSelection, FeedEntry, () => FeedPullInput, { remote: string | null }>(
    ['learning-feed', spaceId, instanceId],
    {
      initialCursor: { remote: null },
      maxPages: 1,
      items: (page) => page.items,
      nextCursor: (page) => page.cursor,
      priority: () => 'current',
      async read(input, { remote }, signal) {
        const { request, context } = input()
        const isFirst =
          remote === null &&
          request.pullType === FIRST_PULL &&
          context.issuedIdentityIds.length === 0
        if (isFirst) return readFirstFeedPage(context, contentKey, signal)
        const page = await fetchFeedSelection(context, remote, signal)
        if (remote !== null) extendLearningFeedFirstPage(spaceId, remote, page)
        return page
      },
    },
  )
}

type Continuation = {
  /** Words after the selected one. */
  remaining: number
  /** Since the last try. */
  elapsedMs: number
  /** The last try failed or brought nothing. */
  retrying: boolean
}

export function shouldPrepareLearningFeedContinuation(feed: Continuation): boolean {
  const { retryDelayMs } = feedReadCatalog.getLearningFeedPage.current
  const isShort = feed.remaining <= learningVerticalPagination.loadMoreThreshold
  return isShort && (!feed.retrying || feed.elapsedMs >= retryDelayMs)
}
