/*
 * Shows the fox with a mood and a remark that suit the chosen level. Both come from the same
 * option, so they can't drift apart.
 */
import type { LevelId } from '@/onboarding/answers/magicAnswers'
import { getLevelOptions } from '@/onboarding/answers/options'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { Text } from '@/ui/Text'
import { StageCard } from './StageCard'

type Props = { level: LevelId; locale: string; reactKey: number }

export function LevelStage({ level, locale, reactKey }: Props) {
  const options = getLevelOptions(locale)
  // Without a match the second option stands in. The list needs two entries for that, as taking
  // fields from `undefined` would throw.
  const { foxMood, foxQuip } = options.find(({ id }) => id === level) ?? options[1]
  return (
    <StageCard height={84} className="flex-row items-center gap-3 px-4">
      <OnboardingFox mood={foxMood} size={62} reactKey={reactKey} />
      <Text typography="body" weight="bold" numberOfLines={2} className="flex-1">
        {foxQuip}
      </Text>
    </StageCard>
  )
}
