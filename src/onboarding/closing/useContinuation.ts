import { useEffect, useEffectEvent } from 'react'
import { findStartingLevel, hasLessons } from '@/learning/onboarding/courseEntryLevels'
import type { OnboardingFlowModel } from '@/learning/onboarding/useOnboarding'

type Due = 'nothing' | 'lessons' | 'another-start' | 'going-on'

/**
 * Leads on from an accepted plan: a guest into the application, a signed-in learner to the splash.
 * Neither can finish while the course has no lesson: the result says when that holds them up.
 */
export function useContinuation(flow: OnboardingFlowModel, signedIn: boolean) {
  const due = whatIsDue(flow)
  const act = useEffectEvent(() => {
    if (due === 'another-start') flow.commitMagicProgress(flow.record.answers, flow.record.step)
    if (due !== 'going-on') return
    if (signedIn) flow.next()
    else flow.complete(false)
  })
  // A save that has failed waits for the learner's retry.
  const isFree = !flow.saving && !flow.saveError
  useEffect(() => {
    if (isFree) act()
  }, [isFree, due, signedIn])
  return { lacksLessons: due === 'lessons' }
}

function whatIsDue({ record: { step, answers }, entryLevels }: OnboardingFlowModel): Due {
  if (step !== 'plan-loaded' && step !== 'lesson-splash') return 'nothing'
  if (!entryLevels.some(hasLessons)) return 'lessons'
  if (!findStartingLevel(entryLevels, answers.startingLevelId)) return 'another-start'
  return step === 'plan-loaded' ? 'going-on' : 'nothing'
}
