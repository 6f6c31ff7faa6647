import type { Analytics } from './contract'

export const analytics: Analytics = {
  async load() {
    const { PostHog, PostHogPersistedProperty: Stored } = await import('posthog-react-native')

    /** The client always asks for remote configuration. We answer: there is none. */
    class LocalPostHog extends PostHog {
      override async fetch(...[url, options]: Parameters<InstanceType<typeof PostHog>['fetch']>) {
        if (!/\/array\/[^/]+\/config$/.test(url)) return super.fetch(url, options)
        return { status: 200, text: async () => '{}', json: async () => ({}) }
      }
    }

    return (projectKey, host) => {
      const client = new LocalPostHog(projectKey, {
        host,
        persistence: 'file',
        defaultOptIn: false,
        disableGeoip: true,
        disableRemoteFeatureFlags: true,
        preloadFeatureFlags: false,
        sendFeatureFlagEvent: false,
        captureAppLifecycleEvents: false,
        enableSessionReplay: false,
        disableSurveys: true,
        setDefaultPersonProperties: false,
        customAppProperties: {},
      })
      return {
        ready: () => client.ready(),
        optIn: () => client.optIn(),
        optOut: () => client.optOut(),
        capture: ({ id, name, time, properties }) =>
          client.capture(name, properties as Parameters<typeof client.capture>[1], {
            uuid: id,
            timestamp: time,
            disableGeoip: true,
          }),
        identifiedId: () => client.getPersistedProperty<string>(Stored.DistinctId) ?? null,
        currentId: () => client.getDistinctId(),
        identify: (accountId) => client.identify(accountId),
        resetIdentity: () => client.reset([Stored.OptedOut]),
        clear() {
          // A reset keeps the queues.
          for (const queue of [
            Stored.Queue,
            Stored.AiQueue,
            Stored.AiCaptureQueue,
            Stored.LogsQueue,
          ]) {
            client.setPersistedProperty(queue, null)
          }
          client.reset()
        },
      }
    }
  },
}
