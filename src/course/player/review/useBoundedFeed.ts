/*
 * Derives a review's items from the lesson, resolves them to pages by a query, and keeps track of
 * where the learner is. Each page becomes a pager group, with one entry per clip or a single one
 * for text, and a completion group closes the list. The position is kept as a group id and turned
 * into an index on each render, while the clip chosen within each group is held apart by group id.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useState } from 'react'
import { preloadCourseSpeech } from '@/course/content/courseSpeech'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { LearningPagerGroup } from '@/feed/pager/LearningPagerGroup'
import { useBatchClipPlayback } from '@/learning/session/sources/playbackGrants'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { expressionCard, lessonReviewItems } from './lessonReviewItems'
import { boundedClipOrder, resolveBoundedFeed, type BoundedFeedPage } from './resolveBoundedFeed'

export const BOUNDED_COMPLETE_PAGE_ID = 'bounded-complete'

type Options = {
  spaceId: string
  lesson: CourseEnvelope | undefined
  visible: boolean
  /** The learner may move on. */
  enabled: boolean
}

/**
 * One shared array, so that `pages` keeps its identity while there is no data and the memo and
 * effect below do not rerun for it.
 */
const NO_PAGES: readonly BoundedFeedPage[] = []

export const clipPageId = (page: BoundedFeedPage, clipId: string) => `${page.id}:${clipId}`

/** The pages of a lesson's review, and where in them the learner is. */
export function useBoundedFeed({ spaceId, lesson, visible, enabled }: Options) {
  const items = useMemo(() => (lesson ? lessonReviewItems(lesson) : []), [lesson])
  // Items count in the key by identity, or by text where they have none, so a lesson object that
  // is new but teaches the same reuses the pages. Without retries a failure shows at once.
  const feed = useQuery({
    queryKey: [
      'bounded-feed',
      spaceId,
      lesson?.id,
      items.map(({ identityId, text }) => identityId ?? text),
    ],
    queryFn: ({ signal }) => resolveBoundedFeed(spaceId, items, signal),
    enabled: visible && lesson !== undefined,
    retry: false,
  })
  const pages = feed.data?.pages ?? NO_PAGES
  const clips = pages.flatMap((page) => (page.kind === 'clips' ? boundedClipOrder(page.card) : []))
  const grants = useBatchClipPlayback(`bounded:${lesson?.id}`, clips, visible)

  const [moving, setMoving] = useState(false)
  const [groupId, selectGroup] = useUnfinished<string | undefined>(
    `lesson-review:${lesson?.id}`,
    () => undefined,
  )
  const [choices, setChoices] = useState<Readonly<Record<string, string>>>({})
  const groups = useMemo(() => groupsOf(pages, choices), [pages, choices])
  // The last page counts as the one after all others.
  const index = Math.max(
    0,
    groups.findIndex(({ id }) => id === groupId),
  )
  const active = enabled && !moving

  // Prepares the speech of the next page if that is a text page. Moving on, or ceasing to be
  // active, aborts it. On the last item's page `pages[index + 1]` is undefined and nothing is
  // prepared.
  useEffect(() => {
    const next = pages[index + 1]
    const item = active && next?.kind === 'text' && items.find(({ id }) => id === next.id)
    if (!item) return
    const preparation = new AbortController()
    void preloadCourseSpeech(expressionCard(item), preparation.signal)
    return () => preparation.abort()
  }, [active, pages, items, index])

  function selectPage(pageId: string): void {
    const group = groups.find(({ ids }) => ids.includes(pageId))
    if (group) setChoices((earlier) => ({ ...earlier, [group.id]: pageId }))
  }

  // Holds even before any page has loaded: `groupsOf` returns at least the completion group, and
  // an unknown `groupId` gives index 0.
  const { selectedId } = groups[index]!
  return {
    items,
    feed,
    pages,
    grants,
    groups,
    index,
    selectedId,
    moving,
    active,
    setMoving,
    selectGroup,
    selectPage,
  }
}

function groupsOf(
  pages: readonly BoundedFeedPage[],
  choices: Readonly<Record<string, string>>,
): LearningPagerGroup[] {
  // A choice counts only while it is among the ids. For `expr-2` with clips a and b, `expr-2:a` is
  // selected until `choices['expr-2']` is `expr-2:b`.
  const group = (id: string, ids: readonly string[] = [id]) => ({
    id,
    ids,
    selectedId: ids.find((each) => each === choices[id]) ?? ids[0]!,
  })
  const pageGroups = pages.map((page) =>
    page.kind === 'text'
      ? group(page.id)
      : group(
          page.id,
          boundedClipOrder(page.card).map(({ clipId }) => clipPageId(page, clipId)),
        ),
  )
  return [...pageGroups, group(BOUNDED_COMPLETE_PAGE_ID)]
}
