import type { ReactNode } from 'react'
import { View } from 'react-native'
import { ACTION_BAR, useFeedScreenTier } from '@/feed/controls/screenTier'
import { CLIP_RAIL_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { SCENE_MEASURES, VIDEO_BAND_BOTTOM } from './sceneMeasures'

/** The row of actions under a landscape video. It lies over the edge of the hint below it, which takes touches. */
export function ClipActionBar({ left, right }: { left?: ReactNode; right?: ReactNode }) {
  const tier = useFeedScreenTier()
  return (
    <View
      testID="clip-action-bar"
      className="pointer-events-box-none absolute right-0 left-0 z-10 flex-row items-center justify-between"
      style={{
        top: VIDEO_BAND_BOTTOM,
        marginTop: SCENE_MEASURES[tier].actionBarOffset,
        height: ACTION_BAR[tier].height,
        paddingHorizontal: CLIP_RAIL_PRESENTATION.endInset,
      }}
    >
      <View className="flex-row items-center gap-4">{left}</View>
      <View className="flex-row items-center gap-4">{right}</View>
    </View>
  )
}
