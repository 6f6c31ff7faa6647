import type { FaultDetails, Monitoring, MonitoringOptions } from './contract'

type Report = { what: string } & Record<string, unknown>

/** What the service would have received, in order. */
export const monitoringReports: Report[] = []
/** What the client was started with. */
export const monitoringStarts: MonitoringOptions[] = []

const report = (what: string, details: Record<string, unknown> | FaultDetails) =>
  void monitoringReports.push({ what, ...details })

export const monitoring: Monitoring = {
  start: (options) => void monitoringStarts.push(options),
  reportError: (error, details) => report('error', { error, ...details }),
  reportMessage: (message, details) => report('message', { message, ...details }),
  addBreadcrumb: (breadcrumb) => report('breadcrumb', breadcrumb),
  recordMilliseconds: (name, milliseconds, attributes) =>
    report('duration', { name, milliseconds, attributes }),
  flush: async () => true,
  startTrace(name, details) {
    const trace = { what: 'trace', name, ...details, stages: [] as string[], hasEnded: false }
    monitoringReports.push(trace)
    return {
      isRecording: () => !trace.hasEnded,
      startStage(stage, operation) {
        trace.stages.push(`start ${operation} ${stage}`)
        return () => void trace.stages.push(`end ${operation} ${stage}`)
      },
      setTags: (tags) => void (trace.tags = { ...trace.tags, ...tags }),
      setAttributes: (attributes) =>
        void (trace.attributes = { ...trace.attributes, ...attributes }),
      run: (work) => work(),
      end: () => void (trace.hasEnded = true),
    }
  },
  wrapRoot: (component) => component,
}
