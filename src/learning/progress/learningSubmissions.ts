import type { Stop } from '@/lib/state/stateScope'
import { courseCompletionAction } from './courseCompletions'
import { learningEventAction } from './learningEvents'
import { observeStudyPlanSync } from './studyPlanSync'

/** Uploads what the learner did and chose, for as long as the account is signed in. */
export function observeLearningSubmissions(accountId: string): Stop {
  const stops = [
    learningEventAction.observe(accountId),
    courseCompletionAction.observe(accountId),
    observeStudyPlanSync(accountId),
  ]
  return () => stops.forEach((stop) => stop())
}
