/*
 * Shows progress while the trial runs and swaps it for the closing line and button once the beat
 * is 'word-unlocked'. The dock keeps no state: the beat picks the branch, and the remaining props
 * go whole to the closing part. Height and padding come from the measures, so the dock fills the
 * strip that the clip pages leave free at their bottom.
 */
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { setupVisuals } from '@/onboarding/setup/setupVisuals'
import { cn } from '@/ui/classNames'
import { CourseAction } from '@/ui/CourseActionButton'
import type { LiveTrialBeat } from './LiveTrialBeat'
import { TextWithWord } from './TextWithWord'
import type { TrialMeasures } from './trialMeasures'

/**
 * The order here is the order of the dots, and a beat's index tells how far the learner is. A beat
 * that is not listed gives -1, which lights no dot at all.
 */
const STEPS: readonly LiveTrialBeat[] = ['scroll-word', 'swipe-scene', 'tap-word']

type ClosingProps = {
  /** The word that was tapped, and in how many voices it was heard. */
  word: string
  voices: number
  locale: string
  onContinue: () => void
}

type TrialDockProps = ClosingProps & { beat: LiveTrialBeat; measures: TrialMeasures }

/** How far the learner has come, and at the end the way on. */
export function TrialDock({ beat, measures, ...closing }: TrialDockProps) {
  return (
    <View
      className="pointer-events-box-none absolute inset-x-0 bottom-0 justify-end gap-2"
      style={{
        height: measures.dockHeight,
        paddingBottom: measures.dockPadding,
        paddingHorizontal: setupVisuals.outerInset,
      }}
    >
      {beat === 'word-unlocked' ? (
        <Closing {...closing} />
      ) : (
        <StepDots current={STEPS.indexOf(beat)} />
      )}
    </View>
  )
}

/**
 * The English line does not name the word, so TextWithWord finds nothing to split and prints it
 * plain. The Chinese one does, and gets the word as a nested Japanese text.
 */
function Closing({ word, voices, locale, onContinue }: ClosingProps) {
  return (
    <>
      <TextWithWord
        role="status"
        typography="caption"
        className="text-center text-ink-secondary"
        text={pickCopy(
          locale,
          `${voices} real voices, 1 phrase — locked in.`,
          `${voices} 种真实原声，10 秒听活「${word}」。`,
        )}
        word={word}
      />
      <CourseAction
        testID="magic-trial-continue"
        label={pickCopy(locale, 'Save word & set my pace', '收进词库，设定我的节奏')}
        onPressInSound={() => triggerOnboardingFeedback('commit', 'Live Trial 收词并继续 CTA')}
        onPress={onContinue}
      />
    </>
  )
}

/**
 * For 'swipe-scene' `current` is 1: dot 0 is known, dot 1 is the wide one and dot 2 stays grey.
 */
function StepDots({ current }: { current: number }) {
  return (
    <View aria-hidden className="pointer-events-none flex-row justify-center gap-1.5">
      {STEPS.map((step, index) => (
        <View
          key={step}
          className={cn('size-1.5 rounded-full bg-rule', {
            'bg-known': index < current,
            'w-5 bg-action': index === current,
          })}
        />
      ))}
    </View>
  )
}
