import type { ComponentType } from 'react'

export type MonitoringOptions = {
  /** Where reports go. Without it nothing is reported. */
  dsn: string | undefined
  environment: string
  /** Takes secrets out of the texts of errors, before they leave the device. */
  redact(text: string): string
  user(): { id: string; email?: string } | null
  /** The share of traces to keep, from 0 to 1. */
  traceSampleRate(): number
}
export type MonitoringLevel = 'fatal' | 'error' | 'warning' | 'info'
export type MonitoringAttributes = Record<string, string | number | boolean>
export type FaultDetails = {
  level: MonitoringLevel
  fingerprint: string[]
  tags: Record<string, string>
  extra: Record<string, unknown>
}
/** One wait of the learner, with its stages. */
export type Trace = {
  isRecording(): boolean
  /** Gives the function that ends the stage. */
  startStage(name: string, operation: string): () => void
  setTags(tags: MonitoringAttributes): void
  setAttributes(attributes: MonitoringAttributes): void
  /** Runs work as a part of the trace. */
  run(work: () => void): void
  end(): void
}

/** Where faults, durations and traces are reported. Nothing works before `start`, and nothing fails. */
export type Monitoring = {
  start(options: MonitoringOptions): void
  reportError(error: Error, details: FaultDetails): void
  reportMessage(message: string, details: FaultDetails): void
  addBreadcrumb(breadcrumb: {
    category: string
    message: string
    level: MonitoringLevel
    data?: Record<string, unknown>
  }): void
  recordMilliseconds(name: string, milliseconds: number, attributes: MonitoringAttributes): void
  /** True when everything was sent. */
  flush(): Promise<boolean>
  startTrace(
    name: string,
    details: {
      userId: string | null
      tags: MonitoringAttributes
      attributes: MonitoringAttributes
    },
  ): Trace
  wrapRoot<Props extends object>(component: ComponentType<Props>): ComponentType<Props>
}
