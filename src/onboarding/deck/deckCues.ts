/*
 * Gives the deck's cues their names. The touch cue emits a press haptic directly, while the others
 * pass an event key and a label to the onboarding feedback. When a cue is due is left to the
 * caller.
 */
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { captureHaptics } from '@/ui/haptics'

export function playPackTouchHaptic(): void {
  captureHaptics().emit('press', 'onboarding:blueprint-pack-touch')
}

export const playCardFlickFoley = () =>
  triggerOnboardingFeedback('card_flick', 'Blueprint 抽牌翻切')

export const playCardSnapBackFoley = () =>
  triggerOnboardingFeedback('card_snap', 'Blueprint 卡片回弹归位（仅触感）')

export const playVelvetFanFoley = () =>
  triggerOnboardingFeedback('card_fan', 'Blueprint 4 张牌丝绒展开')

export const playClaimGatherFoley = () =>
  triggerOnboardingFeedback('card_gather', 'Blueprint 5 卡叠齐收拢')

export const playClaimConfirmFoley = () =>
  triggerOnboardingFeedback('deck_confirm', 'Blueprint 专属牌组封袋确认')
