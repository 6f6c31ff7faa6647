import * as Sentry from '@sentry/react-native'
import type { FaultDetails, Monitoring } from './contract'
import { prepareBreadcrumb, prepareEvent } from './prepareEvent'

function withDetails(details: FaultDetails, report: () => void): void {
  Sentry.withScope((scope) => {
    scope.setLevel(details.level)
    scope.setFingerprint(details.fingerprint)
    scope.setTags(details.tags)
    scope.setExtras(details.extra)
    report()
  })
}

export const monitoring: Monitoring = {
  start({ dsn, environment, redact, user, traceSampleRate }) {
    if (!dsn) return
    Sentry.init({
      dsn,
      environment,
      sendDefaultPii: false,
      enableMetrics: true,
      enableCaptureFailedRequests: false,
      enableNetworkBreadcrumbs: false, // on iPhones they hold whole addresses
      tracePropagationTargets: [],
      tracesSampler: ({ inheritOrSampleWith }) => inheritOrSampleWith(traceSampleRate()),
      beforeSend: (event) => prepareEvent(event, { redact, user }),
      beforeSendTransaction: (event) => prepareEvent(event, { redact, user }),
      beforeBreadcrumb: prepareBreadcrumb,
      integrations: [
        Sentry.reactNativeTracingIntegration({ shouldCreateSpanForRequest: () => false }),
        // A browser's client would note the label of whatever is clicked: a word, or an e-mail address.
        Sentry.breadcrumbsIntegration({ dom: false }),
      ],
    })
  },
  reportError: (error, details) => withDetails(details, () => Sentry.captureException(error)),
  reportMessage: (message, details) =>
    withDetails(details, () => Sentry.captureMessage(message, details.level)),
  addBreadcrumb: (breadcrumb) => Sentry.addBreadcrumb(breadcrumb),
  recordMilliseconds: (name, milliseconds, attributes) =>
    Sentry.metrics.distribution(name, milliseconds, { unit: 'millisecond', attributes }),
  flush: () => Sentry.flush(),
  startTrace(name, { userId, tags, attributes }) {
    // Each trace gets its own scope, so that concurrent traces don't mix their tags.
    const scope = new Sentry.Scope()
    scope.setClient(Sentry.getClient())
    if (userId) scope.setUser({ id: userId })
    scope.setTags(tags)
    const root = Sentry.startInactiveSpan({
      name,
      op: name,
      parentSpan: null,
      forceTransaction: true,
      attributes: { ...attributes, ...tags },
      scope,
    })
    return {
      isRecording: () => root.isRecording(),
      startStage(stage, op) {
        const span = Sentry.startInactiveSpan({ name: stage, op, parentSpan: root })
        return () => span.end()
      },
      setTags: (next) => void scope.setTags(next),
      setAttributes: (next) => void root.setAttributes(next),
      run: (work) => Sentry.withActiveSpan(root, work),
      end: () => root.end(),
    }
  },
  wrapRoot(component) {
    if (!Sentry.getClient()) return component
    // For the same reason no touched component is looked at.
    const touchEventBoundaryProps = { maxComponentTreeSize: 0 }
    const root = component as Parameters<typeof Sentry.wrap>[0]
    return Sentry.wrap(root, { touchEventBoundaryProps }) as typeof component
  },
}
