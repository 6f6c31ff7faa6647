/*
 * Shows the "more" button on a light backdrop and nothing otherwise, with its size taken from the
 * screen tier. Being disabled blocks the press, is announced, and is passed on to the press style.
 */
import { memo } from 'react'
import { Pressable } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { ACTION_BAR, barPressStyle, useFeedScreenTier } from './screenTier'

/** Over a full picture, the rail has this action instead. */
export const ClipHeaderMoreButton = memo(function ClipHeaderMoreButton({
  disabled = false,
  onPress,
}: {
  disabled?: boolean
  onPress?: () => void
}) {
  useTranslation()
  const { moreSize, moreIconSize } = ACTION_BAR[useFeedScreenTier()]
  // The last hook call in the component. A hook added below this return would be skipped whenever
  // the backdrop is not light, and React needs the same hooks in the same order on each render.
  if (!useClipLightBackdrop()) return null
  return (
    <Pressable
      role="button"
      aria-label={t('更多')}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      testID="clip-header-more"
      hitSlop={nativeVisualTokens.clipActionBar.headerMoreHitSlop}
      className="items-center justify-center rounded-full"
      style={({ pressed }) => [
        { width: moreSize, height: moreSize },
        barPressStyle({ pressed, disabled }),
      ]}
    >
      <BrandIcon
        name="clip.more"
        weight="bold"
        size={moreIconSize}
        className="text-ink-tertiary"
        aria-hidden
      />
    </Pressable>
  )
})
