/*
 * Shows a picture and two lines of text for one learning goal. The goal picks the texts from the
 * options of the locale and the scene from a table. The scene runs inside a `Pulse`, whose phase
 * the moving parts read from context, and `reactKey` is handed through to it.
 */
import type { ComponentType } from 'react'
import { View } from 'react-native'
import type { GoalId } from '@/onboarding/answers/magicAnswers'
import { getGoalOptions } from '@/onboarding/answers/options'
import { Text } from '@/ui/Text'
import { CinemaScene } from './goals/CinemaScene'
import { ExamScene } from './goals/ExamScene'
import { KanaScene } from './goals/KanaScene'
import { TravelScene } from './goals/TravelScene'
import { Pulse } from './Pulse'
import { StageCard } from './StageCard'

type Props = { goal: GoalId; locale: string; reactKey: number }

/**
 * The `Record` type demands a scene for every `GoalId`, so a new goal doesn't compile until it has
 * one.
 */
const SCENES: Record<GoalId, ComponentType<{ reactKey: number }>> = {
  anime: CinemaScene,
  travel: TravelScene,
  jlpt: ExamScene,
  zero: KanaScene,
}

export function GoalSceneStage({ goal, locale, reactKey }: Props) {
  const options = getGoalOptions(locale)
  // Without a match the first option lends its texts, while the scene below still follows `goal`.
  const { foxQuip, realDestination } = options.find(({ id }) => id === goal) ?? options[0]
  const Scene = SCENES[goal]
  // The clock rests for `anime`, whose scene doesn't read the phase itself. With the longer period
  // of `jlpt`, the stamp of the exam scene starts to land at 0.62 of 3600 ms, about 2.2 seconds
  // in.
  return (
    <StageCard
      height={132}
      testID="magic-goal-stage"
      className="flex-row items-center gap-3 px-3.5"
    >
      <View aria-hidden className="h-27 w-37">
        <Pulse active={goal !== 'anime'} periodMs={goal === 'jlpt' ? 3600 : 3000}>
          <Scene reactKey={reactKey} />
        </Pulse>
      </View>
      <View className="flex-1 gap-1.5">
        <Text typography="detail" weight="bold" numberOfLines={3}>
          {foxQuip}
        </Text>
        <Text
          typography="caption"
          weight="semibold"
          numberOfLines={1}
          className="text-ink-tertiary"
        >
          {/* This version has no videos of other platforms, so the plan promises none. */}
          {realDestination.replace(' · YouTube', '')}
        </Text>
      </View>
    </StageCard>
  )
}
