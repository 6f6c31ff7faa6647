import { observeLearningState } from '@/learning/app/observeLearningState'
import { observeLearningSubmissions } from '@/learning/progress/learningSubmissions'
import { clipReportAction, courseReportAction } from '@/lib/actions/reportActions'
import { observeOnboardingUploads } from '@/lib/actions/onboardingUploads'
import type { RootObserver } from '@/lib/session/StateProvider'
import type { Stop } from '@/lib/state/stateScope'

/** Work that goes on for as long as somebody is signed in, whatever the screen shows. */
export const rootObservers: readonly RootObserver[] = [
  observeLearningState,
  forAccount((accountId) => {
    const stops = [courseReportAction.observe(accountId), clipReportAction.observe(accountId)]
    return () => stops.forEach((stop) => stop())
  }),
  forAccount(observeLearningSubmissions),
  forAccount(observeOnboardingUploads),
]

function forAccount(observe: (accountId: string) => Stop): RootObserver {
  return (_client, [accountId, sessionId]) =>
    accountId && sessionId ? observe(accountId) : () => {}
}
