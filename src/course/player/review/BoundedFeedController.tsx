/*
 * Runs the review of one lesson as a vertical feed with a closing page. The controller finds the
 * lesson in the catalog, lets useBoundedFeed load and track the pages, and shows a missing,
 * waiting or paging view under one shared exit sheet. The pager turns page ids back into clips,
 * texts or the closing page, and reports selection and motion to the same hook. Anything that
 * covers the feed disables it from here.
 */
import { useState, type ReactNode } from 'react'
import { View } from 'react-native'
import { useCourses } from '@/course/content/CourseProvider'
import { FeedTaskCapsule } from '@/feed/cards/FeedTaskCapsule'
import { LearningPager } from '@/feed/pager/LearningPager'
import { t, useTranslation } from '@/i18n/translator'
import { grantOf } from '@/learning/session/sources/playbackGrants'
import { useAppActive } from '@/ui/useAppActive'
import { CourseExitConfirmation } from '../overlays/CourseExitConfirmation'
import { BoundedClipPage } from './BoundedClipPage'
import { ExpressionEntry } from './BoundedExpressionPage'
import { BoundedFeedCompletion } from './BoundedFeedCompletion'
import { BoundedFeedMissing, BoundedFeedWait } from './BoundedFeedWait'
import { feedLessonContext } from './feedLessonContext'
import { boundedClipOrder } from './resolveBoundedFeed'
import { BOUNDED_COMPLETE_PAGE_ID, clipPageId, useBoundedFeed } from './useBoundedFeed'

type BoundedFeedControllerProps = {
  spaceId: string
  userId: string | null
  lessonId: string
  /** Its route is in front. */
  visible: boolean
  onLeave(): void
}

type PagerProps = Pick<BoundedFeedControllerProps, 'spaceId' | 'userId' | 'onLeave'> & {
  review: ReturnType<typeof useBoundedFeed>
  title: string
  header: ReactNode
  enabled: boolean
}

const nothing = () => {}
/** Pages without a clip have no ground of their own, and the pager's is a clip's skeleton. */
const UNDERLAY = <View className="flex-1 bg-sheet" />

/** The expressions of a lesson as a feed that ends. */
export function BoundedFeedController({
  lessonId,
  visible,
  ...learner
}: BoundedFeedControllerProps) {
  useTranslation()
  const { spaceId, onLeave } = learner
  const { directory, lessons } = useCourses().catalog
  const lesson = lessons.find(({ id }) => id === lessonId)
  // Two separate covers: the capsule reports its own overlay in `sheetOpen`, and `leaving` opens
  // the exit question.
  const [sheetOpen, setSheetOpen] = useState(false)
  const [leaving, setLeaving] = useState(false)
  // `inFront` ignores the sheets and decides whether the capsule is visible. `enabled` also
  // requires that no sheet is open and decides whether the feed may move.
  const inFront = useAppActive() && visible
  const enabled = inFront && !sheetOpen && !leaving
  const review = useBoundedFeed({ spaceId, lesson, visible, enabled })
  const { feed, index } = review
  const total = review.items.length // known before their pages are

  // The order of the checks matters. A missing lesson comes first, since the header needs one;
  // then existing data wins over an error, so a failed refetch doesn't take the pages away. A
  // retry is offered only after an error, not during a plain wait.
  function content(): ReactNode {
    if (!lesson) return <BoundedFeedMissing onLeave={onLeave} />
    const lessonContext = feedLessonContext(directory, lesson, total)
    const header = (
      <FeedTaskCapsule
        label={lessonContext.shortTag}
        activeMode="learn"
        scopeSummary={lesson.title}
        lessonContext={lessonContext}
        current={index}
        total={total}
        visible={inFront}
        onOpenPath={() => setLeaving(true)}
        onExitLesson={() => setLeaving(true)}
        onOverlayVisibilityChange={setSheetOpen}
      />
    )
    if (feed.data)
      return (
        <Pager
          {...learner}
          review={review}
          title={lesson.title}
          header={header}
          enabled={enabled}
        />
      )
    return (
      <BoundedFeedWait
        header={header}
        onRetry={feed.isError ? () => void feed.refetch() : undefined}
      />
    )
  }

  // The sheet is outside content(), so leaving also works while the feed is loading or has failed.
  // The page in view counts as completed: index 0 of 6 gives 1, and the closing page at index 6 is
  // capped at 6. Without data it is 0.
  return (
    <View testID="bounded-feed" className="flex-1">
      {content()}
      <CourseExitConfirmation
        open={leaving}
        title={lesson?.title ?? ''}
        completed={feed.data ? Math.min(index + 1, total) : 0}
        total={total}
        heading={t('要离开这节课的复习吗？')}
        note={t('退出后回到自由观看。')}
        continueLabel={t('继续复习')}
        onContinue={() => setLeaving(false)}
        onExit={onLeave}
      />
    </View>
  )
}

function Pager({ review, spaceId, userId, title, header, enabled, onLeave }: PagerProps) {
  const { items, pages, groups, grants, selectedId, moving } = review
  // Kept here and not in a clip page, so mastering a word on one clip settles its other clips too,
  // and a page that is mounted again still knows. The list is lost when the pager unmounts.
  const [masteredIds, setMasteredIds] = useState<readonly string[]>([])

  function renderPage(pageId: string): ReactNode {
    if (pageId === BOUNDED_COMPLETE_PAGE_ID) {
      return <BoundedFeedCompletion title={title} disabled={!review.active} onContinue={onLeave} />
    }
    // A text page has the id itself, a clip page has it followed by a colon. The colon keeps
    // 'expr-1' from matching 'expr-10:' and what follows.
    const page = pages.find(({ id }) => pageId === id || pageId.startsWith(`${id}:`))
    const selected = pageId === selectedId
    // At most the selected page is active, and not even that one while the review as a whole is
    // inactive.
    const active = review.active && selected
    // An expression without clips falls back to its text. If the id belongs to no page or item,
    // nothing is rendered.
    if (page?.kind !== 'clips') {
      const item = items.find(({ id }) => id === page?.id)
      return (
        item && <ExpressionEntry item={item} active={active} selected={selected} header={header} />
      )
    }
    const { card, enrolled } = page
    // The page id isn't taken apart: ids are built for the card's clips until one is equal, so
    // clipPageId alone defines the format.
    const clip = boundedClipOrder(card).find(({ clipId }) => clipPageId(page, clipId) === pageId)
    if (!clip) return null
    // A fetched grant takes precedence over the one that came with the clip. `readOnly` covers
    // both a word that isn't enrolled and one mastered during this review.
    return (
      <BoundedClipPage
        spaceId={spaceId}
        userId={userId}
        pageId={pageId}
        card={card}
        clip={clip}
        header={header}
        grant={grantOf(grants.data, clip.clipId) ?? clip.playback}
        grantPending={grants.isFetching}
        readOnly={!enrolled || masteredIds.includes(card.identity.identityId)}
        active={active}
        moving={moving && selected}
        onRenewGrant={() => void grants.refetch()}
        onMastered={(identityId) => setMasteredIds((earlier) => [...earlier, identityId])}
      />
    )
  }

  // Each page id counts as ready, because a page draws its own waiting state. Reaching the end
  // loads nothing, as the feed is finite.
  return (
    <LearningPager
      finite
      groups={groups}
      selectedId={selectedId}
      enabled={enabled}
      readyPageIds={groups.flatMap(({ ids }) => ids)}
      pageUnderlay={UNDERLAY}
      renderPage={renderPage}
      onSelect={review.selectPage}
      onSelectGroup={review.selectGroup}
      onMotionChange={review.setMoving}
      onEndReached={nothing}
    />
  )
}
