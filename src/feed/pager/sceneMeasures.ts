import type { FeedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import {
  CLIP_MEDIA_PRESENTATION,
  SCALING_DOTS_PRESENTATION as DOTS,
} from '@/ui/clip-geometry/clipPresentation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { foregroundTopRatio, foregroundHeightRatio } = CLIP_MEDIA_PRESENTATION
const { clipActionBar, subtitle } = nativeVisualTokens

const percent = (share: number) => `${Math.round(share * 100)}%` as const

/** The band in which a landscape clip stands, in shares of the scene. */
export const VIDEO_BAND = {
  top: percent(foregroundTopRatio),
  height: percent(foregroundHeightRatio),
}
export const VIDEO_BAND_BOTTOM = percent(foregroundTopRatio + foregroundHeightRatio)
export const UNDER_VIDEO_BAND = percent(1 - foregroundTopRatio - foregroundHeightRatio)

/** The measures of a scene's slots, for each size of screen. */
export const SCENE_MEASURES = {
  compact: {
    actionBarOffset: clipActionBar.topOffsetCompact,
    dotsOffset: DOTS.inlineTopOffsetCompact,
    headerMoreTop: clipActionBar.headerMoreTopCompact,
    headerRailHeight: 26,
    subtitlePadding: {
      paddingTop: subtitle.slotPaddingTopCompact,
      paddingBottom: subtitle.slotPaddingBottomCompact,
    },
  },
  standard: {
    actionBarOffset: clipActionBar.topOffset,
    dotsOffset: DOTS.inlineTopOffset,
    headerMoreTop: clipActionBar.headerMoreTop,
    headerRailHeight: 28,
    subtitlePadding: {
      paddingTop: subtitle.slotPaddingTop,
      paddingBottom: subtitle.slotPaddingBottom,
    },
  },
  large: {
    actionBarOffset: clipActionBar.topOffsetLarge,
    dotsOffset: DOTS.inlineTopOffsetLarge,
    headerMoreTop: clipActionBar.headerMoreTopLarge,
    headerRailHeight: 28,
    subtitlePadding: {
      paddingTop: subtitle.slotPaddingTopLarge,
      paddingBottom: subtitle.slotPaddingBottomLarge,
    },
  },
} as const satisfies Record<FeedScreenTier, object>
