import { useEffect, useRef, useSyncExternalStore } from 'react'
import {
  analyticsConsent,
  initializeProductAnalytics,
  subscribeAnalyticsConsent,
} from '@/lib/reporting/productAnalytics'
import { captureProduct } from '@/lib/reporting/productEvents'
import { appState } from '@/platform/app-state'

/** Notes when the learner comes to the application and which screens they see, if they agreed to it. */
export function ProductAnalyticsObserver({ route }: { route: string }) {
  const consent = useSyncExternalStore(
    subscribeAnalyticsConsent,
    analyticsConsent,
    analyticsConsent,
  )
  const reportedScreen = useRef('')
  const latestRoute = useRef(route)

  useEffect(initializeProductAnalytics, [])

  useEffect(() => {
    reportedScreen.current = ''
    if (!consent) return
    let opened = false
    const follow = (state: string) => {
      if (state === 'background') {
        opened = false
        reportedScreen.current = ''
      }
      if (state !== 'active') return
      if (!opened) captureProduct('app_opened')
      opened = true
      reportScreen(latestRoute.current)
    }
    follow(appState.current())
    return appState.subscribe(follow)
  }, [consent])

  useEffect(() => {
    latestRoute.current = route
    if (consent && appState.current() === 'active') reportScreen(route)
  }, [route, consent])

  function reportScreen(screen: string): void {
    if (reportedScreen.current === screen) return
    reportedScreen.current = screen
    captureProduct('screen_viewed', { screen })
  }
  return null
}
