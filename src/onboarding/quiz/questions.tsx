/*
 * Describes the four quiz questions as data: heading, picture, cards and place in the progress
 * bar. Each function takes the current answers and builds its cards from the option lists, working
 * out for each card both whether it is selected and the patch a press would send. The patches are
 * thus made at render time from the answers of that moment, and must be built again once the
 * answers change. Nothing here stores or applies an answer.
 */
import type { ReactNode } from 'react'
import { pickCopy } from '@/onboarding/answers/copy'
import type { MagicAnswers } from '@/onboarding/answers/magicAnswers'
import {
  getGoalOptions,
  getLevelOptions,
  getPaceOptions,
  getPainOptions,
} from '@/onboarding/answers/options'
import { GoalSceneStage } from '@/onboarding/art/GoalSceneStage'
import { LevelStage } from '@/onboarding/art/LevelStage'
import { PaceCharacterStage } from '@/onboarding/art/PaceCharacterStage'
import { PainSolutionStage } from '@/onboarding/art/PainSolutionStage'
import { ProficiencyBars } from '@/onboarding/icons/ProficiencyBars'
import type { EditorialHeadingProps } from '@/onboarding/setup/EditorialHeading'
import type { SetupOptionCardProps } from '@/onboarding/setup/SetupOptionCard'
import { BrandIcon } from '@/ui/BrandIcon'
import type { BrandIconName } from '@/ui/BrandIcon'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { levelPatch, painPatch } from './selectionRules'

/**
 * Taken from the keys below, so a question added to QUESTIONS becomes a valid step by itself.
 */
export type QuizStep = keyof typeof QUESTIONS

export type Question = {
  /** The question's place among the seven parts of the progress bar. The try-out is the fourth. */
  part: number
  /**
   * The three pieces are joined without separators, so the English ones carry their own spaces, as
   * in "What brings you to ".
   */
  heading: Pick<EditorialHeadingProps, 'prefix' | 'accent' | 'suffix'>
  multiSelect?: boolean
  stage: ReactNode
  /**
   * The patch travels beside the card's props and must be taken out before they are spread onto
   * the card.
   */
  cards: (SetupOptionCardProps & { patch: Partial<MagicAnswers> })[]
}

/**
 * reactKey rises with every press on a card. A question hands it to its picture if the picture
 * should respond to repeated presses.
 */
type Situation = { answers: MagicAnswers; locale: string; reactKey: number }

/**
 * The functions can be named before they appear because function declarations are hoisted.
 */
export const QUESTIONS = {
  'quiz-goal': goalQuestion,
  'quiz-level': levelQuestion,
  'quiz-pain': painQuestion,
  'quiz-pace': paceQuestion,
}

/**
 * The id ends up in the testID, so the travel card is found as "magic-goal-travel".
 */
function goalQuestion({ answers, locale, reactKey }: Situation): Question {
  return {
    part: 1,
    heading: {
      prefix: pickCopy(locale, 'What brings you to ', '你最想用日语'),
      accent: pickCopy(locale, 'Japanese', '做到什么'),
      suffix: pickCopy(locale, '?', '？'),
    },
    stage: <GoalSceneStage goal={answers.goal} locale={locale} reactKey={reactKey} />,
    cards: getGoalOptions(locale).map(({ id, icon, title, detail, badge }) => ({
      testID: `magic-goal-${id}`,
      title,
      detail,
      badge,
      ...marked(icon, { selected: answers.goal === id }),
      patch: { goal: id },
    })),
  }
}

/**
 * The patch is made from the whole option, not just its id, because a level also sets how clips
 * are played. The bars show the level itself and, unlike the icons of the other questions, take no
 * account of selection.
 */
function levelQuestion({ answers, locale, reactKey }: Situation): Question {
  return {
    part: 2,
    heading: {
      prefix: pickCopy(locale, 'How much ', '你现在懂多少'),
      accent: pickCopy(locale, 'Japanese', '日语'),
      suffix: pickCopy(locale, ' do you know?', '？'),
    },
    stage: <LevelStage level={answers.level} locale={locale} reactKey={reactKey} />,
    cards: getLevelOptions(locale).map((option) => ({
      testID: `magic-level-${option.id}`,
      title: option.title,
      compact: true,
      selected: answers.level === option.id,
      leading: <ProficiencyBars level={option.bars} />,
      patch: levelPatch(option),
    })),
  }
}

/**
 * Several pains can be selected, but the picture follows just the last one pressed. Each patch
 * holds the complete new list: with only "subtitles" selected, the "habit" card carries both.
 */
function painQuestion({ answers, locale }: Situation): Question {
  return {
    part: 3,
    heading: {
      prefix: pickCopy(locale, 'What ', '学日语时，什么'),
      accent: pickCopy(locale, 'trips', '最卡你'),
      suffix: pickCopy(locale, ' you up?', '？'),
    },
    multiSelect: true,
    stage: <PainSolutionStage pain={answers.lastPain} locale={locale} />,
    cards: getPainOptions(locale).map(({ id, icon, title, detail }) => ({
      testID: `magic-pain-${id}`,
      title,
      compact: true,
      detail,
      ...marked(icon, { selected: answers.pains.includes(id) }),
      patch: painPatch(answers.pains, id),
    })),
  }
}

/**
 * This is part 5, since the try-out takes part 4. The heading has no suffix, which
 * EditorialHeading treats as empty.
 */
function paceQuestion({ answers, locale, reactKey }: Situation): Question {
  return {
    part: 5,
    heading: {
      prefix: pickCopy(locale, 'Pick your daily ', '挑一个你的'),
      accent: pickCopy(locale, 'rhythm', '每日节奏'),
    },
    stage: <PaceCharacterStage words={answers.dailyWords} locale={locale} reactKey={reactKey} />,
    cards: getPaceOptions(locale).map(({ words, icon, title, tag, minutesLabel, badge }) => ({
      testID: `magic-pace-${words}`,
      title,
      detail: `${tag} · ${minutesLabel}`,
      badge,
      ...marked(icon, { selected: answers.dailyWords === words }),
      patch: { dailyWords: words },
    })),
  }
}

/** A card's icon shows whether it is selected too. */
const marked = (icon: BrandIconName, { selected }: { selected: boolean }) => ({
  selected,
  leading: (
    <BrandIcon
      name={icon}
      size={nativeVisualTokens.iconSize.ui}
      className={selected ? 'text-action' : 'text-ink-secondary'}
    />
  ),
})
