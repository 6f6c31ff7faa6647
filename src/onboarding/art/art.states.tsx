/*
 * Collects sample states of the onboarding artwork for the component gallery, in two groups. Those
 * with text go through `stages`, which looks up the interface language and hands the matching
 * onboarding locale to the drawing function. The mark and the greeting need no locale.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { interfaceLanguage } from '@/i18n/translator'
import { normalizeOnboardingLocale } from '@/onboarding/answers/copy'
import { getGoalOptions, getPaceOptions, getPainOptions } from '@/onboarding/answers/options'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { BrandFoxEarMark } from './BrandFoxEarMark'
import { GoalSceneStage } from './GoalSceneStage'
import { LiveCelebrationOverlay } from './LiveCelebrationOverlay'
import { PaceCharacterStage } from './PaceCharacterStage'
import { PainSolutionStage } from './PainSolutionStage'
import { PlanEnsembleStage } from './PlanEnsembleStage'
import { StreakFireStage } from './StreakFireStage'

/**
 * Returns a function and not an element, so the language is read when a state is drawn and not
 * once when the module loads.
 */
const stages = (draw: (locale: string) => ReactNode) => () => (
  <View className="gap-2">{draw(normalizeOnboardingLocale(interfaceLanguage()))}</View>
)

/**
 * The ids come from the option lists, so an added option shows up here by itself.
 */
export const quizStageStates: ComponentStates = {
  name: 'QuizStages',
  ground: 'sheet',
  states: {
    goals: stages((locale) =>
      getGoalOptions(locale).map(({ id }) => (
        <GoalSceneStage key={id} goal={id} locale={locale} reactKey={0} />
      )),
    ),
    pains: stages((locale) =>
      getPainOptions(locale).map(({ id }) => (
        <PainSolutionStage key={id} pain={id} locale={locale} />
      )),
    ),
    paces: stages((locale) =>
      getPaceOptions(locale).map(({ words }) => (
        <PaceCharacterStage key={words} words={words} locale={locale} reactKey={0} />
      )),
    ),
  },
}

/**
 * The celebration fills the padded `View` and comes second, which puts it on top of the greeting.
 * 7, 14 and 30 are the goals that bring out the three different looks of the streak stage.
 */
export const showcaseAccentStates: ComponentStates = {
  name: 'ShowcaseAccents',
  ground: 'sheet',
  states: {
    'the mark': () => <BrandFoxEarMark height={40} />,
    'a greeting, celebrated': () => (
      <View className="py-8">
        <PlanEnsembleStage />
        <LiveCelebrationOverlay />
      </View>
    ),
    'streak goals': stages((locale) =>
      [7, 14, 30].map((days) => <StreakFireStage key={days} days={days} locale={locale} />),
    ),
  },
}
