import { t, type SourceText } from '@/i18n/translator'
import { asRecord } from '@/lib/valueChecks'
import { ContractError } from './contractFault'
import { PlaybackFailureError, isRecoverableNetworkError } from './requestErrors'
import { speakToLearner } from './speakToLearner'

/** The name under which a media download that ran out of time is thrown again. */
export const MEDIA_DOWNLOAD_TIMEOUT = 'MediaDownloadTimeout'

/** A failure whose wording is fixed where it is thrown. It is translated when it is read. */
export class LocalizedError extends Error {
  readonly key: SourceText

  constructor(key: SourceText, options?: { cause?: unknown }) {
    super(undefined, options)
    this.name = 'LocalizedError'
    this.key = key
    speakToLearner(this, key)
  }
}

/** One short sentence for the learner. `fallbackKey` is the caller's wording for the unexpected. */
export function errorMessage(error: unknown, fallbackKey: SourceText): string {
  return t(messageKey(error) ?? fallbackKey)
}

export function optionalErrorMessage(error: unknown, fallbackKey: SourceText): string | null {
  return error === null || error === undefined ? null : errorMessage(error, fallbackKey)
}

export function isMediaDownloadTimeout(error: unknown): boolean {
  if (!(error instanceof Error)) return false
  return (
    ['TimeoutError', 'AbortError', MEDIA_DOWNLOAD_TIMEOUT].includes(error.name) ||
    /timed?\s*out|signal timed out|aborted/i.test(error.message)
  )
}

// The order decides: a status says more than the recovery that was derived from it.
function messageKey(error: unknown): SourceText | null {
  if (error instanceof LocalizedError) return error.key
  if (error instanceof PlaybackFailureError) return '播放失败，请重试。'

  const { category, recovery } = asRecord(error instanceof ContractError ? error.fault : error)
  const status = asRecord(error).status ?? null
  const name = error instanceof Error ? error.name : null

  if (recovery === 'reauthenticate' || status === 401) return '请重新登录后再试。'
  if (category === 'session-ended') return '登录账号已更改，请重新操作。'
  if (name === MEDIA_DOWNLOAD_TIMEOUT) return '封面下载超时，请检查网络后重试。'
  if (name === 'NetworkUnavailableError') return '无法连接网络，请检查网络后重试。'
  if (name === 'TimeoutError' || status === 408 || category === 'timeout')
    return '网络连接超时，请重试。'
  if (status === 429) return '请求过于频繁，请稍后重试。'
  if (status === 503) return '服务暂时不可用，请稍后重试。'
  if (recovery === 'reconcile') return '操作失败，请重新读取后再试。'
  if (category === 'network' || (status === null && isRecoverableNetworkError(error)))
    return '网络连接失败，请稍后重试。'
  return null
}
