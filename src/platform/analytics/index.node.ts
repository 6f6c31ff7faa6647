import type { Analytics, AnalyticsEvent } from './contract'

/** What the service would have received, and from whom. */
export const deliveredEvents: (AnalyticsEvent & { from: string })[] = []

/** The state that a client keeps on the device. */
export const analyticsState = { isOptedIn: false, identifiedId: null as string | null }

let anonymousIds = 0
const nextAnonymousId = () => `anonymous-${(anonymousIds += 1)}`

export const analytics: Analytics = {
  load: async () => () => {
    let anonymousId = nextAnonymousId()
    const currentId = () => analyticsState.identifiedId ?? anonymousId
    const resetIdentity = () => {
      analyticsState.identifiedId = null
      anonymousId = nextAnonymousId()
    }
    return {
      ready: async () => {},
      optIn: async () => void (analyticsState.isOptedIn = true),
      optOut: async () => void (analyticsState.isOptedIn = false),
      capture(event) {
        if (analyticsState.isOptedIn) deliveredEvents.push({ ...event, from: currentId() })
      },
      identifiedId: () => analyticsState.identifiedId,
      currentId,
      identify: (accountId) => void (analyticsState.identifiedId = accountId),
      resetIdentity,
      clear: resetIdentity,
    }
  },
}
