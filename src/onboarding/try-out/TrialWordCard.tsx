import { View } from 'react-native'
import { WordExplanationCard } from '@/playback/lookup/WordExplanationCard'
import { boxShadow } from '@/ui/boxShadow'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { trialLookup } from './trialLookup'
import type { LiveTrial } from './useLiveTrial'

const { subtitleLookup } = nativeVisualTokens
const nothing = () => {}

export function TrialWordCard({ trial, bottom }: { trial: LiveTrial; bottom: number }) {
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
        state={trialLookup(trial.shownClip, trial.locale)}
        coreMeaning={trial.shownClip.contextualMeaning}
        onSpeak={trial.playAloud}
        onClose={trial.closeCard}
        onCopy={nothing}
        onRetry={nothing}
      />
    </View>
  )
}
