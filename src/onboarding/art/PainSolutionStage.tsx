/*
 * Illustrates the remedy for one difficulty, with a moving scene above and an icon, a headline and
 * an explanation below. The texts come from the options of the locale and the scene from a table.
 * `Pulse` supplies the phase by which the scene moves, with a period of 3 seconds.
 */
import type { ComponentType } from 'react'
import { View } from 'react-native'
import type { PainId } from '@/onboarding/answers/magicAnswers'
import { getPainOptions } from '@/onboarding/answers/options'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { HabitScene } from './pains/HabitScene'
import { SpeedScene } from './pains/SpeedScene'
import { StructureScene } from './pains/StructureScene'
import { SubtitlesScene } from './pains/SubtitlesScene'
import { Pulse } from './Pulse'
import { StageCard } from './StageCard'

/**
 * Unlike the goal scenes, these are given the locale, since a scene can hold words of its own.
 */
const SCENES: Record<PainId, ComponentType<{ locale: string }>> = {
  subtitles: SubtitlesScene,
  speed: SpeedScene,
  structure: StructureScene,
  habit: HabitScene,
}

export function PainSolutionStage({ pain, locale }: { pain: PainId; locale: string }) {
  const options = getPainOptions(locale)
  // The fallback covers the icon and the texts. The scene is looked up by `pain` itself.
  const option = options.find(({ id }) => id === pain) ?? options[0]
  const Scene = SCENES[pain]
  // The speed scene draws tiles with their own background, so it goes without the shared one and
  // its side padding. `shrink` lets the picture give way when the texts need more of the fixed
  // height.
  return (
    <StageCard height={140} testID="magic-pain-stage" className="justify-between gap-1 px-3.5 py-3">
      <View
        aria-hidden
        className={cn(
          'h-18.5 shrink flex-row items-center gap-2',
          pain !== 'speed' && 'rounded-group bg-sheet px-2.5',
        )}
      >
        <Pulse periodMs={3000}>
          <Scene locale={locale} />
        </Pulse>
      </View>
      <View className="gap-0.5">
        <View className="flex-row items-center gap-1.5">
          <BrandIcon
            name={option.icon}
            size={nativeVisualTokens.iconSize.micro}
            className="text-action"
          />
          <Text typography="detail" weight="bold" numberOfLines={1} className="flex-1">
            {option.solutionHeadline}
          </Text>
        </View>
        <Text typography="caption" numberOfLines={2} className="text-ink-secondary">
          {option.solutionSubline}
        </Text>
      </View>
    </StageCard>
  )
}
