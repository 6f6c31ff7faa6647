import { useLayoutEffect, useSyncExternalStore } from 'react'
import { feeds } from '@/learning/session/feedObservation'
import type { FeedAudience } from '@/learning/session/feedObservation'
import { analyticsConsent, subscribeAnalyticsConsent } from '@/lib/reporting/productAnalytics'
import { appState } from '@/platform/app-state'

/** Tells the feed's observation when the learner is on it. Without consent no visit opens. */
export function useFeedObservation(feed: FeedAudience, visible: boolean): void {
  const consents = useSyncExternalStore(subscribeAnalyticsConsent, analyticsConsent) === true
  useLayoutEffect(() => {
    if (!consents) return
    const report = () => feeds[feed].visitVisible(visible && appState.current() === 'active')
    report()
    const unsubscribe = appState.subscribe(report)
    return () => {
      unsubscribe()
      feeds[feed].visitVisible(false)
    }
  }, [consents, feed, visible])
}
