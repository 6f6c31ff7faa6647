import { onlineManager } from '@tanstack/react-query'
import { t, type SourceText } from '@/i18n/translator'
import {
  isPlaybackCancellation,
  isPlaybackNetworkFailure,
  type NativePlaybackError,
} from '@/lib/nativePlaybackError'
import { captureFault } from '@/lib/telemetry/monitoring'
import { isRecord } from '@/lib/valueChecks'
import { ContractError, type ContractFault } from './contractFault'
import { speakToLearner } from './speakToLearner'

/** The body of a refused request. A field that isn't a text counts as absent. */
export type ApiProblem = { code?: string; title?: string; detail?: string; requestId?: string }

/** The app API refused a request. The fault keeps the server's words, the message is the learner's. */
export class AppApiError extends ContractError {
  readonly status: number
  readonly code: string | undefined
  readonly requestId: string | undefined

  constructor(response: Response, problem?: ApiProblem, options: { cause?: unknown } = {}) {
    const { status } = response
    const code = textOf(problem?.code)
    const message =
      textOf(problem?.detail) ??
      textOf(problem?.title) ??
      `App API request failed with HTTP ${status}.`
    super(httpFault(status, code ?? `http-${status}`, message))
    this.name = 'AppApiError'
    this.status = status
    this.code = code
    this.requestId = textOf(problem?.requestId) ?? response.headers.get('x-request-id') ?? undefined
    this.cause = options.cause
    speakToLearner(this, refusalText(status))
  }
}

export class NetworkUnavailableError extends Error {
  constructor() {
    super('No internet connection.')
    this.name = 'NetworkUnavailableError'
    speakToLearner(this, '无法连接网络，请检查网络后重试。')
  }
}

export class NetworkRequestError extends Error {
  constructor(cause: unknown) {
    super('Network request failed.', { cause })
    this.name = 'NetworkRequestError'
    speakToLearner(this, '网络连接失败，请稍后重试。')
  }
}

export class RequestTimeoutError extends Error {
  readonly timeoutMs: number

  constructor(timeoutMs: number, cause?: unknown) {
    super(`Request timed out after ${timeoutMs} ms.`, { cause })
    this.name = 'TimeoutError'
    this.timeoutMs = timeoutMs
    speakToLearner(this, '网络连接超时，请重试。')
  }
}

export class PlaybackFailureError extends Error {
  override readonly cause: NativePlaybackError

  constructor(cause: NativePlaybackError) {
    super(t('播放失败，请重试。'))
    this.cause = cause
    this.name = 'PlaybackFailureError'
  }
}

export function httpFault(status: number, code: string, message: string): ContractFault {
  return Object.freeze({ code, message, ...httpFaultKind(status) })
}

/** Fails at once when there is nobody to talk to, instead of letting the request run out of time. */
export function requireNetwork(): void {
  if (!onlineManager.isOnline()) throw new NetworkUnavailableError()
}

/** Whether trying again may help. The only rule for it: retries, queues and screens all ask here. */
export function isRecoverableNetworkError(error: unknown): boolean {
  if (!(error instanceof Error) || error.name === 'AbortError') return false
  if (error instanceof PlaybackFailureError) return isRecoverablePlaybackFailure(error)
  // The status comes before the fault, which calls a 503 "unknown".
  const { status } = error as { status?: unknown }
  if (typeof status === 'number') return isTransientStatus(status)
  if (error instanceof ContractError) {
    const { category, recovery } = error.fault
    return (category === 'network' || category === 'timeout') && recovery === 'retry'
  }
  return (
    ['NetworkUnavailableError', 'NetworkRequestError', 'TimeoutError'].includes(error.name) ||
    /network|failed to fetch|fetch failed|connection|timed?\s*out/i.test(error.message)
  )
}

export function isRecoverablePlaybackFailure({ cause }: PlaybackFailureError): boolean {
  if (!hasDomain(cause) || !Array.isArray(cause.causes) || !cause.causes.every(hasDomain)) {
    return false
  }
  const chain = [cause, ...cause.causes]
  if (chain.some(isPlaybackCancellation)) return false
  const statuses = chain.flatMap(({ httpStatus }) =>
    typeof httpStatus === 'number' ? [httpStatus] : [],
  )
  return statuses.length > 0
    ? statuses.every(isTransientStatus)
    : chain.some(isPlaybackNetworkFailure)
}

/** Reports a failed playback, grouped by where it was shown and by what the player said. */
export function capturePlaybackFault(
  surface: string,
  error: Error,
  { clipId, stepId, viewId }: { clipId?: string; stepId?: string; viewId?: string } = {},
): void {
  const native: Partial<NativePlaybackError> =
    (error instanceof PlaybackFailureError ? error.cause : undefined) ?? {}
  const causes = Array.isArray(native.causes) ? native.causes : []
  const status = [native, ...causes].find((item) => typeof item.httpStatus === 'number')?.httpStatus
  const domain = textOf(native.domain) || error.name
  const code =
    typeof native.code === 'number'
      ? String(native.code)
      : textOf(native.codeName) || (status === undefined ? 'unknown' : `http_${status}`)
  captureFault({
    domain: 'playback',
    code: 'player_error',
    error,
    fingerprint: ['playback', surface, domain, code],
    tags: {
      surface,
      native_domain: domain,
      native_code: code,
      ...(status !== undefined && { http_status: status }),
    },
    extra: {
      ...(clipId && { clip_id: clipId }),
      ...(stepId && { step_id: stepId }),
      ...(viewId && { view_id: viewId }),
      ...(typeof native.codeName === 'string' && { code_name: native.codeName }),
    },
  })
}

function httpFaultKind(status: number): Pick<ContractFault, 'category' | 'recovery'> {
  if (status === 401) return { category: 'authorization', recovery: 'reauthenticate' }
  if (status === 403) return { category: 'authorization', recovery: 'none' }
  if (status === 409 || status === 412) return { category: 'conflict', recovery: 'change-input' }
  if (status === 429) return { category: 'network', recovery: 'retry' }
  if (status >= 400 && status < 500 && status !== 408) {
    return { category: 'validation', recovery: 'change-input' }
  }
  // The server may have done what it was asked before it failed.
  return { category: 'unknown', recovery: 'reconcile' }
}

function refusalText(status: number): SourceText {
  if (status === 401) return '请重新登录后再试。'
  if (status === 503) return '服务暂时不可用，请稍后重试。'
  return '请求失败，请稍后重试。'
}

function isTransientStatus(status: number): boolean {
  return status === 408 || status === 429 || status >= 500
}

function hasDomain(value: unknown): value is NativePlaybackError {
  return isRecord(value) && typeof value.domain === 'string'
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}
