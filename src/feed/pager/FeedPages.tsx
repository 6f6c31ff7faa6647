/*
 * Draws a feed as two levels of native pagers: a vertical one whose pages are groups, and inside a
 * group a horizontal one whose pages are its ids. The selection comes in through props and moves
 * go out through callbacks, so nothing here remembers where the learner is. Both levels hand the
 * pager the complete list of ids but mount only a window around the selected one, cut by the same
 * helper. A footer follows the last mounted group unless the feed is finite.
 */
import { useMemo } from 'react'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMemoryPressure } from '@/lib/device/memoryPressure'
import { NativeFeedPager } from '@/platform/feed-pager'
import { Text } from '@/ui/Text'
import { FeedFooter } from './FeedFooter'
import type { FeedFooterProps } from './FeedFooter'
import { HorizontalBrowseProvider } from './HorizontalBrowse'
import type { LearningPagerGroup } from './LearningPagerGroup'

export type FeedPagesProps = FeedFooterProps & {
  groups: readonly LearningPagerGroup[]
  /** The id of a page, not of a group. */
  selectedId: string
  /**
   * The vertical pager takes this as it is; a horizontal one also needs more than one page and the
   * feed's selected page among them.
   */
  enabled: boolean
  /** A move sideways: a swipe, or a press on a dot. */
  onSelect: (pageId: string) => void
  /**
   * A vertical move gives the id of a group, so the owner has to turn it into a page id before it
   * comes back as `selectedId`.
   */
  onSelectGroup: (groupId: string) => void
  /**
   * Both axes report here, without telling which of them moves.
   */
  onMotionChange: (moving: boolean) => void
  onEndReached: () => void
  /** With it, a group of one page can be pulled sideways too, to ask for more. */
  onHorizontalEndReached?: () => void
  /**
   * Called for every page in the window, so neighbours are mounted before they are on the screen.
   */
  renderPage: (pageId: string) => ReactNode
  /**
   * The id is compared with a group's id here and with `selectedId` in LearningPager, so the empty
   * group and its one page must share it.
   */
  emptyPage?: { id: string; message: string }
  forwardSwipeEnabled?: boolean
  onForwardSwipeAttempt?: (groupId: string) => void
  /** Pages that have no media to wait for. */
  readyPageIds?: readonly string[]
  /** The list won't grow: there is no footer, and the pager slides to what its owner selects. */
  finite?: boolean
}

/**
 * Must differ from every group id, since it is both a React key and an entry among the rendered
 * ids.
 */
const FOOTER_ID = '__pelto_feed_footer__'
/**
 * One shared array, because a fresh `[]` as the default would rebuild the memo of `emptyPageIds`
 * at each render.
 */
const NO_IDS: readonly string[] = []

/** Only the groups near the selected one exist, and in each only the pages near its own. */
export function FeedPages(props: FeedPagesProps) {
  const { groups, selectedId, emptyPage, readyPageIds = NO_IDS, finite = false } = props
  const reach = useMemoryPressure() > 0 ? 1 : 2
  const groupIds = useMemo(() => groups.map(({ id }) => id), [groups])
  // Taken out of the object, so that an owner who builds `emptyPage` anew with the same id doesn't
  // cause a new list.
  const emptyId = emptyPage?.id
  const emptyPageIds = useMemo(
    () => (emptyId === undefined ? readyPageIds : [...readyPageIds, emptyId]),
    [readyPageIds, emptyId],
  )
  // Is -1 when no group holds the page: the window then starts at the first group, and the pager
  // gets '' as its selection.
  const selected = groups.findIndex(({ ids }) => ids.includes(selectedId))
  const rendered = around(groups, Math.max(0, selected), reach)
  // The key is the group's id, not its place, so a page that stays in the window keeps its views
  // and state when the window slides.
  const pages = rendered.map((group) => (
    <Page key={group.id}>
      <Group {...props} group={group} reach={reach} />
    </Page>
  ))
  const footer = (
    <Page key={FOOTER_ID}>
      <FeedFooter {...props} />
    </Page>
  )
  // The rendered ids stand in the same order as the children. The footer is among them but not in
  // `pageIds`, which holds groups only.
  return (
    <NativeFeedPager
      testID="feed-pager"
      style={styles.pager}
      pageIds={groupIds}
      renderedPageIds={[...rendered.map(({ id }) => id), ...(finite ? [] : [FOOTER_ID])]}
      selectedId={groupIds[selected] ?? ''}
      enabled={props.enabled}
      emptyPageIds={emptyPageIds}
      forwardSwipeEnabled={props.forwardSwipeEnabled ?? true}
      animateSelection={finite}
      boundaryStatus={props.moreStatus ?? 'idle'}
      onPageSelected={({ id }) => props.onSelectGroup(id)}
      onForwardSwipeAttempt={({ id }) => props.onForwardSwipeAttempt?.(id)}
      onMotion={({ moving }) => props.onMotionChange(moving)}
      onEndReached={() => props.onEndReached()}
    >
      {finite ? pages : [...pages, footer]}
    </NativeFeedPager>
  )
}

type GroupProps = FeedPagesProps & { group: LearningPagerGroup; reach: number }

function Group(props: GroupProps) {
  const { group, emptyPage, onHorizontalEndReached, renderPage } = props
  // Stays undefined for a group of several pages and for one without pages.
  const [onlyId] = group.ids.length === 1 ? group.ids : []
  // Comes first, so the empty page gets no horizontal pager even when `onHorizontalEndReached` is
  // given.
  if (group.id === emptyPage?.id) return <EmptyPage message={emptyPage.message} />
  if (onlyId === undefined || onHorizontalEndReached) return <HorizontalPages {...props} />
  return <HorizontalBrowseProvider>{renderPage(onlyId)}</HorizontalBrowseProvider>
}

function HorizontalPages({ group, reach, ...feed }: GroupProps) {
  const { ids } = group
  // Neighbouring groups are mounted too, so this keeps them from being swiped and from asking for
  // more.
  const isSelected = ids.includes(feed.selectedId)
  // Goes by the group's own page, not the feed's: a neighbour is then already mounted at the page
  // it will show.
  const rendered = around(ids, ids.indexOf(group.selectedId), reach)
  return (
    <NativeFeedPager
      axis="horizontal"
      style={styles.pager}
      pageIds={ids}
      renderedPageIds={rendered}
      selectedId={group.selectedId}
      enabled={feed.enabled && ids.length > 1 && isSelected}
      emptyPageIds={feed.readyPageIds ?? NO_IDS}
      animateSelection={feed.finite ?? false}
      boundaryStatus="idle"
      onPageSelected={({ id }) => feed.onSelect(id)}
      onMotion={({ moving }) => feed.onMotionChange(moving)}
      onEndReached={() => isSelected && feed.onHorizontalEndReached?.()}
    >
      {rendered.map((id) => {
        // The place in the whole group, not in the window: of seven pages with 3 to 5 mounted, the
        // first mounted one has index 3 and still has a left neighbour.
        const index = ids.indexOf(id)
        return (
          <Page key={id}>
            <HorizontalBrowseProvider
              index={index}
              total={ids.length}
              left={index > 0}
              right={index < ids.length - 1}
              hasLeadingCard={group.hasLeadingCard}
              ids={ids}
              onSelect={feed.onSelect}
            >
              {feed.renderPage(id)}
            </HorizontalBrowseProvider>
          </Page>
        )
      })}
    </NativeFeedPager>
  )
}

/** A phone would merge a view without looks into its parent, and the pager would lose count. */
const Page = ({ children }: { children: ReactNode }) => (
  <View collapsable={false} style={styles.page}>
    {children}
  </View>
)

const EmptyPage = ({ message }: { message: string }) => (
  <View testID="feed-empty" className="flex-1 justify-end bg-canvas px-page py-6">
    <Text typography="detail" className="text-center text-ink-secondary">
      {message}
    </Text>
  </View>
)

/**
 * Index 4 with a reach of 1 gives slice(3, 6), three items; index 0 with a reach of 2 gives
 * slice(0, 3). The start is clamped because a negative one would count from the end, while `slice`
 * itself stops at the last item. The comma in `<Item,>` keeps TSX from reading a tag.
 */
const around = <Item,>(items: readonly Item[], index: number, reach: number) =>
  items.slice(Math.max(0, index - reach), index + reach + 1)

const styles = StyleSheet.create({
  pager: { flex: 1 },
  page: { position: 'absolute', inset: 0, overflow: 'hidden' },
})
