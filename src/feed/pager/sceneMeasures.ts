import { forEachTier } from '@/feed/controls/screenTier'
import {
  landscapeForegroundBottom,
  landscapeForegroundFrame,
} from '@/ui/clip-geometry/clipGeometry'
import { SCALING_DOTS_PRESENTATION as DOTS } from '@/ui/clip-geometry/clipPresentation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { clipActionBar, subtitle } = nativeVisualTokens

const percent = (share: number) => `${Math.round(share * 100)}%` as const
const whole = { width: 1, height: 1 }
const band = landscapeForegroundFrame(whole)
const bandBottom = landscapeForegroundBottom(whole)

/** The band in which a landscape clip stands, in shares of the scene. */
export const VIDEO_BAND = {
  top: percent(band.top),
  height: percent(band.height),
}
export const VIDEO_BAND_BOTTOM = percent(bandBottom)
export const UNDER_VIDEO_BAND = percent(1 - bandBottom)

/** The measures of a scene's slots, for each size of screen. */
export const SCENE_MEASURES = forEachTier((tier, sizeOf) => ({
  actionBarOffset: sizeOf(clipActionBar, 'topOffset'),
  dotsOffset: sizeOf(DOTS, 'inlineTopOffset'),
  headerMoreTop: sizeOf(clipActionBar, 'headerMoreTop'),
  headerRailHeight: tier === 'compact' ? 26 : 28,
  subtitlePadding: {
    paddingTop: sizeOf(subtitle, 'slotPaddingTop'),
    paddingBottom: sizeOf(subtitle, 'slotPaddingBottom'),
  },
}))
