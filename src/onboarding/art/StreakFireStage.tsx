/*
 * Combines a fox, a flame, two lines of text and a row of day pills into one picture of a streak
 * goal. The number of days decides the mood of the fox and how many pills are filled, and together
 * with the locale it gives the date in the second line.
 */
import { View } from 'react-native'
import { formatStreakTargetDate, pickCopy } from '@/onboarding/answers/copy'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { Flame } from './artwork'
import { StageCard } from './StageCard'
import { WeekPills } from './WeekPills'

/** A goal of so many days in a row, and the day on which it would be reached. */
export function StreakFireStage({ days, locale }: { days: number; locale: string }) {
  const date = formatStreakTargetDate(days, locale)
  // Any number other than 14 and 30 gets `wave`, 7 included.
  const mood = days === 30 ? 'allin' : days === 14 ? 'ready' : 'wave'
  // The pills hint at progress and don't count the goal: 7 days fill 3 of them, 14 fill 5, and any
  // other number fills all 7. The mood has a different fallback, so a new goal needs a choice in
  // both places.
  return (
    <StageCard
      height={132}
      testID="magic-streak-stage"
      className="flex-row items-center gap-3 px-4"
    >
      <View className="h-24 w-23 items-center justify-center">
        <OnboardingFox mood={mood} size={86} />
        <Flame style={{ position: 'absolute', top: 0, right: -4, width: 34, height: 34 }} />
      </View>
      <View className="flex-1 gap-1.5">
        <View className="flex-row items-center gap-1.5">
          <BrandIcon
            name="status.flame"
            size={nativeVisualTokens.iconSize.micro}
            className="text-action"
          />
          <Text typography="body" weight="bold" numberOfLines={1} className="flex-1">
            {pickCopy(locale, `${days}-day streak goal`, `${days} 天连续学习目标`)}
          </Text>
        </View>
        <Text typography="caption" numberOfLines={1} className="text-ink-secondary">
          {pickCopy(locale, `Milestone unlocked by ${date}`, `坚持到 ${date} 达成里程碑`)}
        </Text>
        <WeekPills filled={days === 7 ? 3 : days === 14 ? 5 : 7} emptyLook="bg-sheet" />
      </View>
    </StageCard>
  )
}
