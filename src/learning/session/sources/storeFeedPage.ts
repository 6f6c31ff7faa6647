import { withSoundEntries } from '@/dictionary/store/dictionaryEntry'
import { loadContentLanguages, requireSpaceUuid } from '@/learning/content/contentRequests'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { installFeedPage, type FeedPageContent } from '@/learning/content/installContent'
import { loadCachedClipMaterials } from '@/learning/content/loadCachedClipMaterials'
import type { LearningFeedItem, LearningFeedPage } from './requestFeedPage'

/**
 * Stores a page's clips, and gives its words with them in the learner's language. The server
 * translates into the one that it knows of, which is the old one until a new choice is uploaded.
 * Storing those would take the clips off the screen that are there in the new one.
 */
export async function storeFeedPage(
  spaceId: string,
  page: LearningFeedPage & FeedPageContent,
  signal: AbortSignal,
): Promise<readonly LearningFeedItem[]> {
  const { supportLanguage } = await loadContentLanguages(requireSpaceUuid(spaceId))
  if ((page.supportLanguage ?? supportLanguage) === supportLanguage) {
    await installFeedPage(spaceId, withSoundEntries(page), signal)
    return page.items
  }
  const clipIds = page.items.map(({ clipId }) => clipId)
  await ensureClipContent(spaceId, clipIds, signal)
  const { bodies } = await loadCachedClipMaterials(spaceId, clipIds)
  return page.items.map((item) => ({ ...item, material: bodies.get(item.clipId) ?? item.material }))
}
