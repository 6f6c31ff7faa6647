/*
 * Floats the word's explanation over the trial at the height the caller gives. The lookup state is
 * built from the clip while rendering, so nothing has to be fetched or waited for here.
 */
import { View } from 'react-native'
import { WordExplanationCard } from '@/playback/lookup/WordExplanationCard'
import { boxShadow } from '@/ui/boxShadow'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { LiveTrialClip } from './liveTrialBundle'
import { trialLookup } from './trialLookup'

/**
 * Gives both the side insets and the shadow of the card.
 */
const { subtitleLookup } = nativeVisualTokens
/**
 * Stands in for copy and retry, so those two callbacks have no effect in the trial.
 */
const nothing = () => {}

type TrialWordCardProps = {
  clip: LiveTrialClip
  locale: string
  bottom: number
  onSpeak: () => void
  onClose: () => void
}

export function TrialWordCard({ clip, locale, bottom, onSpeak, onClose }: TrialWordCardProps) {
  const shadowInk = useThemeColor('shadow-ink')
  return (
    <View
      testID="magic-trial-word-card"
      className="absolute overflow-hidden rounded-sheet bg-sheet"
      style={{
        left: subtitleLookup.floatSideInset,
        right: subtitleLookup.floatSideInset,
        bottom,
        boxShadow: boxShadow(shadowInk, subtitleLookup),
      }}
    >
      <WordExplanationCard
        state={trialLookup(clip, locale)}
        coreMeaning={clip.contextualMeaning}
        onSpeak={onSpeak}
        onClose={onClose}
        onCopy={nothing}
        onRetry={nothing}
      />
    </View>
  )
}
