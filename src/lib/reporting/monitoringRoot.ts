import { createElement, useEffect, type ComponentType } from 'react'
import { DEV_REVISION } from '@/config/buildIdentity'
import { currentAccountId } from '@/lib/http/accessTokens'
import { setDebugLogWriter, writeDebugLogToConsole } from '@/lib/telemetry/debugLog'
import {
  currentTelemetryUser,
  isIgnorableFaultError,
  recordDuration,
  setBreadcrumbSink,
  setDurationSink,
  setFaultSink,
  setFlushSink,
  setUserWaitSink,
  type FaultReport,
  type MetricAttributes,
  type UserWaitHandle,
} from '@/lib/telemetry/monitoring'
import { sanitizeRecord, sanitizeText } from '@/lib/telemetry/redaction'
import { appState } from '@/platform/app-state'
import { mediaTransfers } from '@/platform/media-transfers'
import type { MediaTransfer } from '@/platform/media-transfers/contract'
import { monitoring } from '@/platform/monitoring'
import type { MonitoringAttributes, MonitoringLevel } from '@/platform/monitoring/contract'
import { addProductObserver, type ProductEvent } from './productEvents'
import { currentTraceSampleRate, observeTraceSamplingConfig } from './traceSampling'

const REPEAT_WINDOW_MS = 60_000
const MAX_REMEMBERED_FAULTS = 128

// Loaded before the first screen, so that nothing that goes wrong later is missed.
if (__DEV__) setDebugLogWriter(writeDebugLogToConsole)
monitoring.start({
  dsn: process.env.EXPO_PUBLIC_MONITORING_DSN,
  environment: 'production',
  redact: sanitizeText,
  user: currentTelemetryUser,
  traceSampleRate: currentTraceSampleRate,
})
setDurationSink(sendMetric)
setFaultSink(sendFault)
setBreadcrumbSink(sendBreadcrumb)
setFlushSink(() => monitoring.flush())
addProductObserver(recordProductBreadcrumb)
setUserWaitSink(traceUserWait)
mediaTransfers.subscribe(recordMediaTransfer)

/** The root component, with monitoring around it. */
export function wrapMonitoringRoot<Props extends object>(
  root: ComponentType<Props>,
): ComponentType<Props> {
  function MonitoredRoot(props: Props) {
    useEffect(observeTraceSamplingConfig, [])
    return createElement(root, props)
  }
  return monitoring.wrapRoot(MonitoredRoot)
}

function recordMediaTransfer({ durationMs, foreground, outcome, status }: MediaTransfer): void {
  const attributes = { endpoint: 'media.range', transport: 'native', foreground, outcome, status }
  recordDuration('client.request.duration', durationMs, attributes)
}

/**
 * The tags that reports are grouped by. Numbers and ids of single attempts would make a group of
 * each.
 */
function telemetryTags(attributes: MetricAttributes = {}): MonitoringAttributes {
  const tags: MonitoringAttributes = {
    platform: 'android',
    dev_revision: DEV_REVISION,
    app_state: appState.current(),
  }
  for (const [name, value] of Object.entries(attributes)) {
    if (name === 'attempt_id' || name === 'view_id') continue
    if (typeof value === 'string' || typeof value === 'boolean') tags[name] = value
  }
  return tags
}

function sendMetric(name: string, milliseconds: number, attributes: MetricAttributes): void {
  const { status } = attributes
  monitoring.recordMilliseconds(name, milliseconds, {
    ...telemetryTags(attributes),
    ...(typeof status === 'number' && { status }),
  })
}

const reportedAt = new Map<string, number>()

function sendFault(report: FaultReport): void {
  const { domain, code, error, level = 'error' } = report
  if (isIgnorableFaultError(error)) return
  const fingerprint = report.fingerprint ?? [domain, code]
  if (isRepeated(fingerprint.join('::'))) return

  const tags: Record<string, string> = {}
  const own = { ...telemetryTags(), fault_domain: domain, fault_code: code, ...report.tags }
  for (const [name, value] of Object.entries(own)) {
    if (value !== undefined) tags[name] = String(value)
  }
  const details = { level, fingerprint, tags, extra: sanitizeRecord(report.extra) }
  if (error instanceof Error) monitoring.reportError(error, details)
  else monitoring.reportMessage(sanitizeText(report.message ?? `${domain}:${code}`), details)
}

/** One fault can come a thousand times a minute; one report a minute says the same. */
function isRepeated(key: string): boolean {
  const now = Date.now()
  const last = reportedAt.get(key)
  if (last !== undefined && now - last < REPEAT_WINDOW_MS) return true
  if (reportedAt.size >= MAX_REMEMBERED_FAULTS) {
    const [oldest] = reportedAt.keys()
    reportedAt.delete(oldest!)
  }
  reportedAt.set(key, now)
  return false
}

function sendBreadcrumb(breadcrumb: {
  category: string
  message: string
  level?: MonitoringLevel
  data?: Record<string, unknown>
}): void {
  const { category, message, level = 'info', data } = breadcrumb
  monitoring.addBreadcrumb({ category, message: sanitizeText(message), level, data })
}

const BREADCRUMB_EVENTS = new Set([
  'app_opened',
  'screen_viewed',
  'tab_viewed',
  'onboarding_completed',
  'sign_in_completed',
  'feed_entered',
  'feed_clip_selected',
  'feed_unavailable',
  'lesson_open_requested',
  'lesson_ready',
  'course_player_ready',
  'lesson_completed',
])
const BREADCRUMB_PROPERTIES = new Set([
  'screen',
  'tab',
  'audience',
  'direction',
  'clip_id',
  'lesson_id',
  'attempt_id',
  'player_build',
  'reason',
])

/** Shows in a fault report what the learner did before, and nothing about what they learn. */
function recordProductBreadcrumb({ name, properties }: ProductEvent): void {
  if (!BREADCRUMB_EVENTS.has(name)) return
  const kept = Object.entries(properties).filter(([property]) =>
    BREADCRUMB_PROPERTIES.has(property),
  )
  sendBreadcrumb({
    category: 'product',
    message: name,
    level: name === 'feed_unavailable' ? 'warning' : 'info',
    data: kept.length > 0 ? Object.fromEntries(kept) : undefined,
  })
}

const WAITS = {
  course: { operation: 'course.open', budgetMs: 2000 },
  video: { operation: 'video.first_frame', budgetMs: 1000 },
}

function traceUserWait(name: string, attributes: MetricAttributes): UserWaitHandle {
  const { operation, budgetMs } = name === 'course.open.duration' ? WAITS.course : WAITS.video
  const tags = telemetryTags(attributes)
  const trace = monitoring.startTrace(name, {
    userId: currentAccountId(),
    tags,
    attributes: attributes as MonitoringAttributes,
  })
  const openStages = new Set<() => void>()
  return {
    stage(stageName) {
      if (!trace.isRecording()) return undefined
      const endStage = trace.startStage(stageName, `${operation}.${stageName}`)
      const end = () => {
        if (openStages.delete(end)) endStage()
      }
      openStages.add(end)
      return end
    },
    finish(elapsedMs, finishAttributes) {
      const outcome = String(finishAttributes.outcome)
      const result = { ...finishAttributes }
      if (['ready', 'unavailable', 'failed'].includes(outcome)) {
        result.wait_budget = outcome === 'ready' && elapsedMs <= budgetMs ? 'met' : 'missed'
      }
      for (const end of [...openStages]) end()
      const all = { ...attributes, ...result }
      trace.setTags(telemetryTags(all))
      trace.setAttributes(result as MonitoringAttributes)
      try {
        trace.run(() => recordDuration(name, elapsedMs, all))
      } finally {
        trace.end()
      }
    },
  }
}
