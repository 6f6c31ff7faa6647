import { useWindowDimensions } from 'react-native'
import { feedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import type { FeedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { clipActionBar } = nativeVisualTokens

export function useFeedScreenTier(): FeedScreenTier {
  const { width, height } = useWindowDimensions()
  return feedScreenTier(width, height)
}

/** The sizes of a control in the action bar, by screen tier. */
export const ACTION_BAR = {
  compact: {
    height: clipActionBar.heightCompact,
    gap: clipActionBar.gapCompact,
    iconSize: clipActionBar.iconSizeCompact,
    label: clipActionBar.labelCompact,
    moreSize: clipActionBar.headerMoreSizeCompact,
    moreIconSize: clipActionBar.headerMoreIconSizeCompact,
  },
  standard: {
    height: clipActionBar.height,
    gap: clipActionBar.gap,
    iconSize: clipActionBar.iconSize,
    label: clipActionBar.label,
    moreSize: clipActionBar.headerMoreSize,
    moreIconSize: clipActionBar.headerMoreIconSize,
  },
  large: {
    height: clipActionBar.heightLarge,
    gap: clipActionBar.gapLarge,
    iconSize: clipActionBar.iconSizeLarge,
    label: clipActionBar.labelLarge,
    moreSize: clipActionBar.headerMoreSizeLarge,
    moreIconSize: clipActionBar.headerMoreIconSizeLarge,
  },
} as const satisfies Record<FeedScreenTier, object>

const { enabledOpacity, disabledOpacity } = nativeVisualTokens.interaction

/** Controls of the action bar shrink and fade under the finger. */
export const barPressStyle = ({ pressed = false, disabled = false }) => ({
  opacity: disabled ? disabledOpacity : pressed ? clipActionBar.pressedOpacity : enabledOpacity,
  transform: [{ scale: pressed ? clipActionBar.pressedScale : 1 }],
})
