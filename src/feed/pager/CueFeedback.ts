import type { HapticKind } from '@/ui/haptics'

/** What a closing page of the feed asks its host to let the learner hear and feel. */
export type CueFeedback = {
  sound: 'choice' | 'next' | 'correct' | 'milestone' | 'perfect'
  haptic: Extract<HapticKind, 'selection' | 'success' | 'reject'>
}
