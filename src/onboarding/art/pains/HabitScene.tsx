/*
 * Shows a capybara beside a week that fills up, with a line about short reviews below.
 * `FillingWeek` alone reads the phase, so the picture and the text are left alone between frames.
 */
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { Capybara } from '@/onboarding/art/artwork'
import { usePhaseStep } from '@/onboarding/art/Pulse'
import { WeekPills } from '@/onboarding/art/WeekPills'
import { Text } from '@/ui/Text'

export function HabitScene({ locale }: { locale: string }) {
  // At phase 0.5 the week is at step 2 of its five and shows four days filled.
  return (
    <>
      <Capybara style={{ width: 58, height: 52 }} />
      <View className="flex-1 gap-1">
        <FillingWeek />
        <Text typography="caption" numberOfLines={2} className="text-ink-secondary">
          {pickCopy(
            locale,
            '2-tap review · capped so it never piles up',
            '两键轻松复习 · 有上限不堆积',
          )}
        </Text>
      </View>
    </>
  )
}

/** From two days to six. */
const FillingWeek = () => (
  <WeekPills filled={usePhaseStep(5) + 2} emptyLook="border-[0.5px] border-card-rim bg-canvas" />
)
