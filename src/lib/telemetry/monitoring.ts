/*
 * Passes faults, breadcrumbs, durations and user waits on to sinks that are registered at run
 * time, so callers depend on no particular reporting backend. Sinks are looked up at the moment of
 * each call, and without one the data is dropped, except that a user wait falls back to the
 * duration sink. Sink calls are wrapped so that a broken sink doesn't disturb the code that
 * reports. A separate check tells everyday errors from those worth reporting.
 */
import {
  isPlaybackCancellation,
  isPlaybackNetworkFailure,
  type NativePlaybackError,
} from '@/lib/nativePlaybackError'
import { quietly } from '@/lib/quietly'

export type FaultReport = {
  /** Area of the fault, such as "playback" or "sync". */
  domain: string
  /** Snake-case code within the domain. */
  code: string
  error?: unknown
  /** Text of a report without an error. */
  message?: string
  /** Grouping key; domain and code when absent. */
  fingerprint?: string[]
  /** Indexed values. */
  tags?: Record<string, unknown>
  /** Values that are kept, not indexed. */
  extra?: Record<string, unknown>
  level?: 'fatal' | 'error' | 'warning' | 'info'
}
export type DiagnosticBreadcrumb = {
  category: string
  message: string
  level?: 'error' | 'warning'
  data?: Record<string, unknown>
}
export type MetricAttributes = Record<string, unknown>
export type TelemetryUser = { id: string; email?: string }
/**
 * What a sink returns when it traces a wait itself. It is given the elapsed time and needs no
 * clock of its own.
 */
export type UserWaitHandle = {
  stage(name: string): (() => void) | void
  finish(elapsedMs: number, attributes: MetricAttributes): void
}
export type UserWait = {
  elapsed(): number
  stage(name: string): (() => void) | undefined
  finish(attributes?: MetricAttributes): void
}

type DurationSink = (name: string, milliseconds: number, attributes: MetricAttributes) => void
type FaultSink = (report: FaultReport) => void
type BreadcrumbSink = (breadcrumb: DiagnosticBreadcrumb) => void
type FlushSink = (timeoutMs: number) => Promise<boolean>
type UserWaitSink = (name: string, attributes: MetricAttributes) => UserWaitHandle | void

/**
 * One slot per kind, so setting a sink replaces the one before, and setting undefined removes it.
 * Nothing is buffered for a sink that arrives later.
 */
const sinks: {
  duration?: DurationSink
  fault?: FaultSink
  breadcrumb?: BreadcrumbSink
  flush?: FlushSink
  userWait?: UserWaitSink
} = {}
let telemetryUser: TelemetryUser | null = null

export const setDurationSink = (sink: DurationSink | undefined): void =>
  void (sinks.duration = sink)
export const setFaultSink = (sink: FaultSink | undefined): void => void (sinks.fault = sink)
export const setBreadcrumbSink = (sink: BreadcrumbSink | undefined): void =>
  void (sinks.breadcrumb = sink)
export const setFlushSink = (sink: FlushSink | undefined): void => void (sinks.flush = sink)
export const setUserWaitSink = (sink: UserWaitSink | undefined): void =>
  void (sinks.userWait = sink)

export const setTelemetryUser = (user: TelemetryUser | null): void => void (telemetryUser = user)
export const currentTelemetryUser = (): TelemetryUser | null => telemetryUser

/** Reports a fault. Callers don't filter: the sink drops what is expected and what it has just seen. */
export function captureFault(report: FaultReport): void {
  quietly(() => sinks.fault?.(report))
}

export function addDiagnosticBreadcrumb(breadcrumb: DiagnosticBreadcrumb): void {
  quietly(() => sinks.breadcrumb?.(breadcrumb))
}

export function recordDuration(
  name: string,
  milliseconds: number,
  attributes: MetricAttributes = {},
): void {
  // Rejects NaN, both infinities and negative values; 0 is a valid duration.
  if (!Number.isFinite(milliseconds) || milliseconds < 0) return
  quietly(() => sinks.duration?.(name, milliseconds, attributes))
}

/** Sends what is still waiting, for callers that are about to end the script. */
export async function flushMonitoring(timeoutMs = 2000): Promise<boolean> {
  const { flush } = sinks
  // False means that sending wasn't confirmed, which is also the answer when no sink is set.
  if (!flush) return false
  let timer: ReturnType<typeof setTimeout> | undefined
  // Enforces the limit here as well, because a sink may ignore the `timeoutMs` it is given. A
  // flush that needs 2500 ms yields false after the default 2000; it isn't cancelled, but its
  // result no longer counts.
  const expired = new Promise<boolean>((resolve) => {
    timer = setTimeout(() => resolve(false), timeoutMs)
  })
  try {
    // The sink is called inside the `try`, so a synchronous throw and a rejected promise both end
    // as false.
    return await Promise.race([flush(timeoutMs), expired])
  } catch {
    return false
  } finally {
    // Without this, a flush that finishes early would leave its timer pending for the rest of the
    // limit.
    clearTimeout(timer)
  }
}

/** Measures something the learner waits for, from now until `finish`. */
export function beginUserWait(name: string, attributes: MetricAttributes = {}): UserWait {
  const startedAt = performance.now()
  const elapsed = () => performance.now() - startedAt
  // Stays undefined when no sink is set or the sink declines by returning nothing. That choice
  // holds for the whole wait, even if a sink is registered before `finish`.
  const handle = quietly(() => sinks.userWait?.(name, attributes))
  let finished = false
  return {
    elapsed,
    stage(stageName) {
      // After `finish`, or without a handle, there is no trace for a stage to belong to.
      if (finished || !handle) return undefined
      const end = quietly(() => handle.stage(stageName))
      return end ? () => quietly(end) : undefined
    },
    finish(finishAttributes = {}) {
      if (finished) return
      // Set before the sink is called, so a repeated or nested `finish` can't record the wait
      // twice.
      finished = true
      // The handle's sink already received the opening attributes, so it gets only the final ones.
      // The fallback has to merge both, with final values winning: `outcome: 'none'` followed by
      // `outcome: 'ready'` is recorded as 'ready'.
      if (handle) quietly(() => handle.finish(elapsed(), finishAttributes))
      else recordDuration(name, elapsed(), { ...attributes, ...finishAttributes })
    },
  }
}

const EXPECTED_ERRORS = new Set([
  'AbortError',
  'NetworkUnavailableError',
  'NetworkRequestError',
  'TimeoutError',
])
const EXPECTED_CATEGORIES = new Set(['network', 'timeout', 'cancelled', 'session-ended'])

/** Whether an error belongs to everyday life (no network, a cancellation) and isn't worth a report. */
export function isIgnorableFaultError(error: unknown): boolean {
  if (!(error instanceof Error)) return false
  if (EXPECTED_ERRORS.has(error.name)) return true
  // The fault is read by shape, not by class, so any error that carries a matching
  // `fault.category` qualifies.
  const { fault } = error as { fault?: { category?: string } }
  if (EXPECTED_CATEGORIES.has(fault?.category ?? '')) return true
  if (error.name !== 'PlaybackFailureError') return false
  const native = error.cause as Partial<NativePlaybackError> | null | undefined
  if (typeof native !== 'object' || native === null) return false
  // Looks at the native error and its direct causes only; causes nested deeper aren't followed.
  const chain = [native, ...(Array.isArray(native.causes) ? native.causes : [])]
  // Must come before the status check: a cancelled playback is ignorable even if a status was
  // recorded.
  if (chain.some(isPlaybackCancellation)) return true
  // A numeric status anywhere in the chain means that a server did answer, so a network failure
  // beside it no longer explains the fault away.
  const refused = chain.some(({ httpStatus }) => typeof httpStatus === 'number')
  return !refused && chain.some(isPlaybackNetworkFailure)
}
