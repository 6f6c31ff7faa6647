/*
 * Lays the groups out as pages side by side under a tab bar and keeps both in step in two
 * directions. A new tab from the props scrolls the pager, and a swipe that comes to rest reports
 * its page through onTab. The shared position follows the scrolling and is handed to the tabs,
 * while a ref remembers where the pager was last brought, so that the two directions don't answer
 * each other. Tap counts are held back until the layout changes.
 */
import { useEffect, useRef, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import Animated, {
  useAnimatedRef,
  useAnimatedScrollHandler,
  useSharedValue,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useActiveTheme } from '@/ui/theme/activeTheme'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { useScrollGestures } from '@/ui/useScrollGestures'
import { KANA_CHART } from './kanaChart'
import type { KanaChartProps } from './KanaChartProps'
import { KanaGrid } from './KanaGrid'
import { KanaTabs } from './KanaTabs'

type KanaPagesProps = KanaChartProps & { pageWidth: number }

/** The tabs, and the pager that is kept in step with them. */
export function KanaPages(props: KanaPagesProps) {
  const { groups, tab, pageWidth, preferences } = props
  const reducedMotion = useReducedMotion({ assumed: false })
  // The pager's props come as one bundle, because the ref, the scroll handler and the gesture
  // handlers must all sit on the same scroll view.
  const { position, pagerProps } = usePager(props, { reducedMotion })
  const clicks = useClicksAtLayout(props)
  return (
    <>
      <KanaTabs
        groups={groups}
        tab={tab}
        pageWidth={pageWidth}
        position={position}
        onTab={props.onTab}
      />
      <Animated.ScrollView
        {...pagerProps}
        testID="kana-pager"
        horizontal
        pagingEnabled
        directionalLockEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        style={{ flex: 1, marginTop: KANA_CHART.afterTabs }}
      >
        {groups.map((group) => (
          <KanaGrid
            key={group.id}
            group={group}
            selected={group.id === tab}
            width={pageWidth}
            showKatakana={preferences.showKatakana}
            clicks={clicks}
            reducedMotion={reducedMotion}
            onCell={props.onCell}
          />
        ))}
      </Animated.ScrollView>
    </>
  )
}

function usePager(
  { groups, tab, pageWidth, onTab }: KanaPagesProps,
  { reducedMotion }: { reducedMotion: boolean },
) {
  const pager = useAnimatedRef<Animated.ScrollView>()
  // The tab has to be the id of one of the groups, or the index is -1 and points to no page.
  const index = groups.findIndex(({ id }) => id === tab)
  /** In pages. */
  const position = useSharedValue(index)
  // At a width of 400, an offset of 600 gives 1.5, halfway between the second and the third page.
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) =>
    position.set(contentOffset.x / pageWidth),
  )

  // Where the pager was brought last, by the learner's swipe or from here.
  const placed = useRef({ index, pageWidth })
  useEffect(() => {
    const isResized = placed.current.pageWidth !== pageWidth
    // After a swipe, rest has already noted the page, so the tab change it caused ends here
    // instead of scrolling a second time.
    if (!isResized && placed.current.index === index) return
    placed.current = { index, pageWidth }
    // A resize keeps the page but moves its offset: page 2 goes from 800 to 1000 when the width
    // grows from 400 to 500. That is corrected without animation, since sliding there would show a
    // move nobody asked for.
    pager.current?.scrollTo({ x: index * pageWidth, animated: !isResized && !reducedMotion })
    // Set directly, so that the tabs don't depend on a scroll event at the new width.
    if (isResized) position.set(index)
  }, [index, pageWidth, reducedMotion, pager, position])

  function rest(): void {
    // Rounds to the nearest page, so a small remainder does no harm: 1.02 counts as page 1.
    const page = Math.round(position.get())
    const group = groups[page]
    if (!group) return
    // Must come before onTab, whose new tab makes the effect above run and compare with this.
    placed.current = { index: page, pageWidth }
    if (group.id !== tab) onTab(group.id)
  }
  // A drag that ends in a fling is not at rest yet, so the page is settled only when the fling
  // ends.
  const gestures = useScrollGestures(pager, {
    onDragEnd: ({ flings }) => flings || rest(),
    onFlingEnd: rest,
  })
  return { position, pagerProps: { ref: pager, onScroll, ...gestures } }
}

/** The tap counts as they were when the page was last laid out: no cell changes under the finger. */
function useClicksAtLayout({ preferences, pageWidth }: KanaPagesProps) {
  const { height, fontScale } = useWindowDimensions()
  const { top, bottom, left, right } = useSafeAreaInsets()
  const theme = useActiveTheme()
  const { showKatakana, clicks } = preferences
  // Joined into one string so that a single comparison covers every value that changes the layout
  // or the look of the page.
  const layout = [showKatakana, pageWidth, height, fontScale, top, bottom, left, right, theme].join(
    ':',
  )
  const [captured, setCaptured] = useState({ layout, clicks })
  // Setting state during render makes React draw again with the new counts before anything is
  // shown. The check on the layout ends that loop. A tap changes the counts but not the layout, so
  // its new tint waits: a kana tapped from 3 to 4 keeps the tint of 3 until, say, katakana is
  // switched on.
  if (captured.layout !== layout) setCaptured({ layout, clicks })
  return captured.clicks
}
