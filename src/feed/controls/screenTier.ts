/*
 * Maps the window to a size tier and builds tables of sizes by tier from the design tokens.
 * forEachTier fills a table once, when the module loads; a component then gets its tier from
 * useFeedScreenTier and indexes the table with it, so no token is looked up by name during a
 * render.
 */
import { useWindowDimensions } from 'react-native'
import { feedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import type { FeedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { clipActionBar } = nativeVisualTokens

/**
 * Subscribes to the window size, so a rotation or resize renders the caller again with the new
 * tier.
 */
export function useFeedScreenTier(): FeedScreenTier {
  const { width, height } = useWindowDimensions()
  return feedScreenTier(width, height)
}

/**
 * The standard tier has no suffix: its token is the plain name.
 */
const SUFFIXES = { compact: 'Compact', standard: '', large: 'Large' } as const

/** Reads a size that has a token for each tier: `gapCompact`, `gap` and `gapLarge`. */
type SizeOf = <Name extends string, Tokens extends Record<TierNames<Name>, unknown>>(
  tokens: Tokens,
  name: Name,
) => Tokens[TierNames<Name>]
/**
 * For 'gap' this is 'gapCompact' | 'gap' | 'gapLarge', so a token missing for one tier fails to
 * compile.
 */
type TierNames<Name extends string> = `${Name}${(typeof SUFFIXES)[FeedScreenTier]}`

export function forEachTier<Sizes>(
  sizesOf: (tier: FeedScreenTier, sizeOf: SizeOf) => Sizes,
): Readonly<Record<FeedScreenTier, Sizes>> {
  const ofTier = (tier: FeedScreenTier) => {
    // The lookup itself is untyped; the cast to SizeOf restores the checks for callers.
    const read = (tokens: Record<string, unknown>, name: string) => tokens[name + SUFFIXES[tier]]
    return sizesOf(tier, read as SizeOf)
  }
  return { compact: ofTier('compact'), standard: ofTier('standard'), large: ofTier('large') }
}

/** The sizes of a control in the action bar. */
export const ACTION_BAR = forEachTier((_, sizeOf) => ({
  height: sizeOf(clipActionBar, 'height'),
  gap: sizeOf(clipActionBar, 'gap'),
  iconSize: sizeOf(clipActionBar, 'iconSize'),
  label: sizeOf(clipActionBar, 'label'),
  moreSize: sizeOf(clipActionBar, 'headerMoreSize'),
  moreIconSize: sizeOf(clipActionBar, 'headerMoreIconSize'),
}))

const { enabledOpacity, disabledOpacity } = nativeVisualTokens.interaction

/** Controls of the action bar shrink and fade under the finger. */
export const barPressStyle = ({ pressed = false, disabled = false }) => ({
  opacity: disabled ? disabledOpacity : pressed ? clipActionBar.pressedOpacity : enabledOpacity,
  transform: [{ scale: pressed ? clipActionBar.pressedScale : 1 }],
})
