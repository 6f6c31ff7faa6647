import { Fragment } from 'react'
import { View } from 'react-native'
import type { ViewProps, ViewStyle } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import type { FeedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import { CLIP_MEDIA_PRESENTATION as MEDIA } from '@/ui/clip-geometry/clipPresentation'
import { useClipSceneLayout } from './ClipScene'
import type { ClipSceneLayout } from './ClipScene'
import { SCENE_MEASURES, VIDEO_BAND_BOTTOM } from './sceneMeasures'

type Placement = {
  landscape?: boolean
  /** Kept free below it. */
  inset?: number
  /** Takes all that is left under the video's band. */
  fillSpace?: boolean
  top?: number
}

export type ClipSubtitleSlotProps = ViewProps & Placement

/** Under a landscape video; over the lower end of a portrait one, growing upwards. */
export function ClipSubtitleSlot({
  landscape,
  inset,
  fillSpace,
  top,
  style,
  children,
  ...rest
}: ClipSubtitleSlotProps) {
  const scene = useClipSceneLayout()
  const area = subtitleArea({ landscape, inset, fillSpace, top }, scene, useFeedScreenTier())
  return (
    <View
      {...rest}
      className="pointer-events-box-none absolute left-0 justify-center overflow-hidden"
      style={[area, style]}
    >
      {/* Made anew, the subtitle fits its room before it is seen. Else it would shrink a moment later. */}
      <Fragment key={scene.height > 0 ? 'measured' : 'unmeasured'}>{children}</Fragment>
    </View>
  )
}

export function subtitleArea(
  { landscape = true, inset = 0, fillSpace = false, top }: Placement,
  scene: Pick<ClipSceneLayout, 'height' | 'actionWidth' | 'utilityViewport'>,
  tier: FeedScreenTier,
): ViewStyle {
  const isUnderBand = landscape && inset === 0
  const isPlain = isUnderBand && top === undefined && !fillSpace
  const padding = MEDIA.subtitlePaddingVertical
  // Only a measured scene knows whether they stand there. Until then the subtitles would wrap for them.
  const hasCornerActions = scene.height > 0 && scene.actionWidth > 0 && !scene.utilityViewport
  const cornerWidth = scene.actionWidth + MEDIA.utilityActionsEnd + MEDIA.subtitleActionGap
  const room = subtitleRoom({ inset, fillSpace, top }, scene.height)
  return {
    top: top ?? (fillSpace || isUnderBand ? VIDEO_BAND_BOTTOM : undefined),
    right: hasCornerActions ? cornerWidth : 0,
    bottom: inset,
    maxHeight: scene.height > 0 ? Math.max(0, room) : undefined,
    paddingHorizontal: MEDIA.subtitlePaddingHorizontal,
    ...(isPlain
      ? SCENE_MEASURES[tier].subtitlePadding
      : { paddingTop: padding, paddingBottom: padding }),
  }
}

function subtitleRoom({ inset = 0, fillSpace, top }: Placement, height: number): number {
  if (top !== undefined) return height - top - inset
  const underBand = height - height * (MEDIA.foregroundTopRatio + MEDIA.foregroundHeightRatio)
  return fillSpace ? underBand - inset : Math.min(underBand, height - inset)
}
