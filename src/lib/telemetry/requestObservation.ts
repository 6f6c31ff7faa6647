/*
 * Measures one request from start to end and reports it in three ways: debug log lines on the way,
 * one duration metric at the end, and a breadcrumb if it went badly. The caller drives it: `phase`
 * and `response` close the running phase and open the next, then `complete` or `fail` ends it,
 * after which further calls report nothing. The closures share the phase totals, the current phase
 * and the collected details. `fail` first sums up the error, and the outcome is chosen from that
 * summary and the caller's flags.
 */
import { debugLog, debugOperation, debugOrigin, type DebugFields } from './debugLog'
import { addDiagnosticBreadcrumb, recordDuration } from './monitoring'

export type RequestDescriptor = {
  /** The transport, such as "http" or "credentials". */
  kind: string
  url?: string
  method?: string
  /** A name without ids; derived from the URL when absent. */
  route?: string
  [field: string]: unknown
}
export type RequestOutcome =
  'complete' | 'refused' | 'unavailable' | 'cancelled' | 'timeout' | 'failed'
export type RequestObservation = {
  phase(name: string, details?: DebugFields): void
  abortRequested(info: DebugFields): void
  response(response: Response, phase?: string): void
  complete(outcome?: RequestOutcome): void
  fail(error: unknown, flags?: { cancelled?: boolean; timedOut?: boolean }): void
}

const NAMED_ROUTES = new Set([
  '/v1/me',
  '/v1/monitoring/config',
  '/v1/client/update-policy',
  '/v1/guest/feed/vertical',
  '/v1/guest/feed/horizontal',
  '/v1/sync/token',
  '/v1/state/transactions',
  '/v1/state/transactions/batch',
  '/v1/state/transactions/receipt',
])
/**
 * The last prefix has no closing slash, so it matches the bare conversations path as well as those
 * below it.
 */
const ROUTES_BY_PREFIX = [
  ['/v1/tts/words/', '/v1/tts/words/{key}'],
  ['/v1/content/packages/', '/v1/content/packages/{digest}'],
  ['/v1/assistant/conversations', 'assistant.conversations'],
] as const

/** A route name for a URL nobody named. Unknown paths give "other": ids must not reach the metrics. */
export function observedRoute(url: string | undefined): string {
  let path: string
  try {
    // `pathname` leaves out the query. An empty or relative URL throws and ends as "other".
    path = new URL(url ?? '').pathname
  } catch {
    return 'other'
  }
  if (NAMED_ROUTES.has(path)) return path
  if (path === '/v1/assistant/turn') return 'assistant.turn'
  return ROUTES_BY_PREFIX.find(([prefix]) => path.startsWith(prefix))?.[1] ?? 'other'
}

/** Follows one request through its phases and reports it once, when it ends. */
export function observeRequest(
  descriptor: RequestDescriptor,
  initialPhase = 'preflight',
): RequestObservation {
  // The URL is taken out because the other descriptor fields go into each log line as they are; of
  // the URL only the origin is logged.
  const { url, ...described } = descriptor
  const operation = debugOperation()
  const origin = url === undefined ? undefined : debugOrigin(url)
  const totals: Record<string, number> = {}
  let current = initialPhase
  let currentSince = 0
  let details: DebugFields = {}
  let finished = false

  // Adds the running phase to a copy, as `totals` holds closed phases only. A phase with 100 ms
  // from before that is entered again at 150 counts 130 at 180.
  const timings = (elapsedMs: number) => ({
    ...totals,
    [current]: (totals[current] ?? 0) + elapsedMs - currentSince,
  })
  const log = (event: string, fields: DebugFields = {}) => {
    const now = operation()
    const timingsMs = timings(now.elapsedMs)
    debugLog('request', event, {
      ...described,
      origin,
      ...now,
      phase: current,
      timingsMs,
      ...details,
      ...fields,
    })
  }
  const phase = (name: string, more: DebugFields = {}) => {
    if (finished) return
    if (name !== current) {
      const { elapsedMs } = operation()
      // Has to come before `current` and `currentSince` change, because `timings` reads both.
      totals[current] = timings(elapsedMs)[current]!
      current = name
      currentSince = elapsedMs
    }
    // Details add up over the phases, which is how the status from `response` is still there in
    // `finish`.
    details = { ...details, ...more }
    log('phase')
  }
  const finish = (outcome: RequestOutcome, fields: DebugFields = {}) => {
    if (finished) return
    // `log` doesn't look at this flag, so the line about the end still goes out.
    finished = true
    const { elapsedMs } = operation()
    report(descriptor, { outcome, elapsedMs, phases: timings(elapsedMs), status: details.status })
    log('finished', { outcome, ...fields })
  }

  log('started')
  return {
    phase,
    abortRequested(info) {
      if (!finished) log('abort_requested', info)
    },
    response(response, name = 'body') {
      let seen: DebugFields = {}
      try {
        const requestId = response.headers.get('x-request-id') ?? undefined
        seen = { status: response.status, requestId }
      } catch {
        // A response that can't be read has still arrived.
      }
      phase(name, seen)
    },
    complete: (outcome = 'complete') => finish(outcome),
    fail(error, { cancelled = false, timedOut = false } = {}) {
      if (finished) return
      const failure = summariseFailure(error)
      finish(failureOutcome(failure, { cancelled, timedOut }), { failure })
    },
  }
}

type RequestReport = {
  outcome: RequestOutcome
  elapsedMs: number
  phases: Record<string, number>
  status: unknown
}

function report(
  descriptor: RequestDescriptor,
  { outcome, elapsedMs, phases, status }: RequestReport,
) {
  const { kind, method, route, url } = descriptor
  const endpoint = route ?? (kind === 'credentials' ? 'auth.token' : observedRoute(url))
  const hasStatus = typeof status === 'number'
  const attributes = {
    endpoint,
    transport: kind,
    outcome,
    ...(method && { method }),
    ...(hasStatus && { status }),
    operation_ms: elapsedMs,
    ...Object.fromEntries(Object.entries(phases).map(([name, ms]) => [`${name}_ms`, ms])),
  }
  // Waiting for a token before, or for the caller after the answer, says nothing about the service.
  const served = ['headers', 'body', 'stream'].flatMap((name) => phases[name] ?? [])
  // The `flatMap` drops phases that never began but keeps one of 0 ms, so entering any of the
  // three is enough for the request metric. A failure during preflight goes to the operation
  // metric instead.
  if (served.length === 0) recordDuration('client.operation.duration', elapsedMs, attributes)
  else {
    const total = served.reduce((sum, ms) => sum + ms, 0)
    recordDuration('client.request.duration', total, attributes)
  }

  const refused = hasStatus && status >= 400
  // With status 200 or none, a complete or cancelled request stops here. With 404 it leaves a
  // warning, with 503 an error.
  if ((outcome === 'complete' || outcome === 'cancelled') && !refused) return
  addDiagnosticBreadcrumb({
    category: 'network',
    message: `${method ?? 'GET'} ${endpoint}`,
    level: outcome === 'failed' || (hasStatus && status >= 500) ? 'error' : 'warning',
    data: {
      endpoint,
      transport: kind,
      outcome,
      elapsed_ms: elapsedMs,
      ...(hasStatus && { status }),
    },
  })
}

type FailureSummary = { name: string; category?: string; cause?: FailureSummary } & DebugFields

function failureOutcome(
  { name, category }: FailureSummary,
  { cancelled, timedOut }: { cancelled: boolean; timedOut: boolean },
): RequestOutcome {
  const ended = category === 'cancelled' || category === 'session-ended'
  // Comes before the timeout check: a request that was both cancelled and timed out counts as
  // cancelled.
  if (cancelled || name === 'AbortError' || ended) return 'cancelled'
  return timedOut || name === 'TimeoutError' || category === 'timeout' ? 'timeout' : 'failed'
}

function summariseFailure(error: unknown, seen = new Set<unknown>()): FailureSummary {
  if (typeof error !== 'object' || error === null) return { name: typeof error }
  if (seen.has(error)) return { name: 'circular' }
  seen.add(error)
  const summary: FailureSummary = { name: 'object' }
  // The summary is filled field by field, so a getter that throws loses only what would have been
  // read after it.
  try {
    const record = error as Record<string, unknown>
    if (typeof record.name === 'string') summary.name = record.name
    for (const field of ['message', 'code', 'status', 'domain']) {
      const value = record[field]
      if (typeof value === 'string' || typeof value === 'number') summary[field] = value
    }
    const category = (record.fault as { category?: unknown } | undefined)?.category
    if (typeof category === 'string') summary.category = category
    // `seen` has one entry at the error itself, two at its cause and three at the cause of that,
    // where the descent stops.
    if (record.cause != null && seen.size <= 2) summary.cause = summariseFailure(record.cause, seen)
  } catch {
    // A summary of what could be read is better than none.
  }
  return summary
}
