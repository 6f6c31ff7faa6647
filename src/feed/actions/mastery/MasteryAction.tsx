import { ClipSideAction } from '@/feed/controls/ClipSideAction'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { t, useTranslation } from '@/i18n/translator'
import { RiveArtwork, useArtworkAhead } from '@/ui/AnimatedArtwork'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import poster from '../../../../assets/animations/mastery-success-poster.webp'
import success from '../../../../assets/animations/mastery-success.riv'
import { useMasteryPress } from './useMasteryPress'

/** Writes the mark, then calls `finish` and waits for it: that plays the success cue. */
export type ConfirmMastery = (finish: () => Promise<void>) => unknown

export type MasteryActionProps = {
  mastered: boolean
  disabled?: boolean
  /** The page is the active one, and at rest. */
  enabled: boolean
  onConfirm: ConfirmMastery
  onUndo: () => unknown
  onError: (error: unknown) => void
  onBusyChange?: (busy: boolean) => void
}

const { clipActionBar, iconSize } = nativeVisualTokens
/** The clip comes first. */
const CLIP_START_MS = 2000
const BAR_CANVAS = {
  compact: clipActionBar.inlineMasteryCanvasCompact,
  standard: clipActionBar.inlineMasteryCanvas,
  large: clipActionBar.inlineMasteryCanvasLarge,
}

/** Marks the clip's word as known, or takes the mark back. */
export function MasteryAction(props: MasteryActionProps) {
  useTranslation()
  const { status, animating, press } = useMasteryPress(props)
  useArtworkAhead(success, { afterMs: props.enabled ? CLIP_START_MS : null })
  const tier = useFeedScreenTier()
  const side = useClipLightBackdrop() ? BAR_CANVAS[tier] : iconSize.masteryCanvas
  const marked = props.mastered || status === 'celebrating'
  return (
    <ClipSideAction
      icon="clip.mastered"
      iconWeight="regular"
      iconContent={
        marked ? (
          <RiveArtwork
            testID="clip-mastery-artwork"
            source={success}
            poster={poster}
            playing={animating}
            style={{ width: side, height: side }}
          />
        ) : undefined
      }
      tone="known"
      label={t(status === 'saving' ? '保存中' : marked ? '已掌握' : '掌握')}
      active={marked}
      disabled={props.disabled || status !== 'idle'}
      busy={status === 'saving'}
      onPress={press}
    />
  )
}
