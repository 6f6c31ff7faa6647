import type { SubtitleFrame } from '@/playback/subtitles/useSubtitleFrame'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { aboveThresholdRatio, floatAnchorGap, floatBottomMinInset, floatBottomExtra } =
  nativeVisualTokens.subtitleLookup

export type LookupPlacement = {
  placement?: 'bottom-float' | 'above-anchor' | 'below-anchor'
  anchorBottomOffset?: number
  anchorTopOffset?: number
}

/** Beside the subtitle, on the side that has more room, so that the tapped word stays in sight. */
export function lookupPlacement(
  frame: SubtitleFrame | null,
  windowHeight: number,
): LookupPlacement {
  if (!frame) return { placement: 'bottom-float' }
  if (frame.y <= windowHeight * aboveThresholdRatio) {
    return { placement: 'below-anchor', anchorTopOffset: frame.y + frame.height + floatAnchorGap }
  }
  const anchorBottomOffset = Math.max(floatBottomMinInset, windowHeight - frame.y + floatAnchorGap)
  return { placement: 'above-anchor', anchorBottomOffset }
}

/** The room that a placement leaves the card, and the end of it at which the card stands. */
export function lookupRoom(
  { placement, anchorTopOffset = 0, anchorBottomOffset = 0 }: LookupPlacement,
  insets: { top: number; bottom: number },
) {
  const hangs = placement === 'below-anchor'
  const top = insets.top + floatAnchorGap
  const bottom = Math.max(insets.bottom, floatBottomMinInset) + floatBottomExtra
  return {
    justifyContent: hangs ? 'flex-start' : 'flex-end',
    paddingTop: hangs ? Math.max(top, anchorTopOffset) : top,
    paddingBottom: placement === 'above-anchor' ? Math.max(bottom, anchorBottomOffset) : bottom,
  } as const
}
