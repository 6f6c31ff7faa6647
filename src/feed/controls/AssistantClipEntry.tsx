/*
 * Builds the assistant's button from the shared side action, with the animated glyph in place of a
 * plain icon. The glyph and the button get the same disabled flag, so a disabled entry also keeps
 * its spark still. Because iconContent is given, the side action neither draws the named icon nor
 * pops.
 */
import { memo } from 'react'
import type { ReactNode } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { AiExplainGlyph } from './AiExplainGlyph'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { ClipSideAction } from './ClipSideAction'
import { ACTION_BAR, useFeedScreenTier } from './screenTier'

export type AssistantClipEntryProps = {
  disabled?: boolean
  /** The glyph may play its idle animation. */
  active?: boolean
  perkNonce?: number
  iconOverlay?: ReactNode
  accessory?: ReactNode
  onOpen?: () => void
}

/** Opens the assistant on the clip that is being watched. */
export const AssistantClipEntry = memo(function AssistantClipEntry({
  disabled = false,
  active = false,
  perkNonce = 0,
  iconOverlay,
  accessory,
  onOpen,
}: AssistantClipEntryProps) {
  useTranslation()
  const light = useClipLightBackdrop()
  const tier = useFeedScreenTier()
  // Passed explicitly because the glyph's own default on a light backdrop does not vary with the
  // screen tier.
  const size = light ? ACTION_BAR[tier].iconSize : nativeVisualTokens.iconSize.sideAction
  return (
    <ClipSideAction
      icon="clip.explain"
      label={t('AI 讲解')}
      emphasis="primary"
      disabled={disabled}
      iconOverlay={iconOverlay}
      accessory={accessory}
      onPress={onOpen}
      iconContent={
        <AiExplainGlyph size={size} active={active} disabled={disabled} perkNonce={perkNonce} />
      }
    />
  )
})
