/*
 * Places the side actions by the layout that `ClipScene` shares, and reports their measured width
 * back to it. `subtitleArea` uses that width to keep subtitles clear of the corner box; beside a
 * rail it reserves nothing. Both forms report through the same handler.
 */
import type { ReactNode } from 'react'
import { ScrollView, View } from 'react-native'
import type { LayoutChangeEvent } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import {
  CLIP_MEDIA_PRESENTATION,
  CLIP_RAIL_PRESENTATION as RAIL,
} from '@/ui/clip-geometry/clipPresentation'
import { useClipSceneLayout } from './ClipScene'

const { utilityActionsBottom, utilityActionsEnd } = CLIP_MEDIA_PRESENTATION

/** Actions at the side: a rail in the scene's utility viewport, or a box in its lower right corner. */
export function ClipUtilitySlot({ children }: { children?: ReactNode }) {
  const { height, bottomInset, utilityViewport, setActionWidth } = useClipSceneLayout()
  const gap = useFeedScreenTier() === 'compact' ? RAIL.compactGap : RAIL.gap
  const reportWidth = (event: LayoutChangeEvent) => setActionWidth(event.nativeEvent.layout.width)

  if (utilityViewport) {
    // The inset is taken off at both ends, hence twice from the height. A viewport smaller than
    // that gives 0, not a negative height.
    const rail = {
      right: RAIL.endInset,
      top: utilityViewport.top + RAIL.verticalInset,
      height: Math.max(0, utilityViewport.height - 2 * RAIL.verticalInset),
      gap,
    }
    return (
      <View
        testID="clip-utility-actions"
        className="pointer-events-box-none absolute items-end justify-center"
        style={rail}
        onLayout={reportWidth}
      >
        {children}
      </View>
    )
  }

  const bottom = bottomInset + utilityActionsBottom
  // Before the scene is measured there is no limit, as a height of 0 would squeeze the box to
  // nothing. Afterwards, a scene of 700 with a `bottom` of 100 leaves 600, and longer content
  // scrolls.
  const maxHeight = height > 0 ? Math.max(0, height - bottom) : undefined
  return (
    <View
      testID="clip-utility-actions"
      className="absolute overflow-hidden"
      style={{ right: utilityActionsEnd, bottom, maxHeight }}
      onLayout={reportWidth}
    >
      <ScrollView
        // While all of it fits, a swipe is for the pager. An iPhone would bounce instead.
        alwaysBounceVertical={false}
        nestedScrollEnabled
        showsVerticalScrollIndicator={false}
        style={{ flexGrow: 0 }}
        contentContainerStyle={{ gap }}
      >
        {children}
      </ScrollView>
    </View>
  )
}
