/** What the native player says about a playback that failed. */
export type NativePlaybackError = {
  /** Error domain or exception class. */
  domain: string
  code?: number
  codeName?: string
  /** The answer to a refused media request. */
  httpStatus?: number
  /**
   * In the same shape, so causes can nest. The two checks below look at the outer error alone.
   */
  causes: NativePlaybackError[]
}

const CANCELLATION_EXCEPTIONS = new Set([
  'java.io.InterruptedIOException',
  'java.util.concurrent.CancellationException',
])
const NETWORK_EXCEPTIONS = new Set([
  'java.net.SocketTimeoutException',
  'java.net.UnknownHostException',
  'java.net.ConnectException',
  'java.net.NoRouteToHostException',
  'java.net.SocketException',
  'NetworkError', // the browser's player
])
const NETWORK_URL_ERRORS = new Set([-1001, -1003, -1004, -1005, -1006, -1009])
const NETWORK_PLAYER_CODES = new Set([2001, 2002])
const NETWORK_PLAYER_CODE_NAMES = new Set([
  'ERROR_CODE_IO_NETWORK_CONNECTION_FAILED',
  'ERROR_CODE_IO_NETWORK_CONNECTION_TIMEOUT',
])

export function isPlaybackCancellation({ domain, code }: Partial<NativePlaybackError>): boolean {
  return (
    (domain === 'NSURLErrorDomain' && code === -999) || CANCELLATION_EXCEPTIONS.has(domain ?? '')
  )
}

/**
 * The domain decides how the code is read: 2001 counts under androidx.media3, but not under
 * NSURLErrorDomain, which returns before the player codes are tried.
 */
export function isPlaybackNetworkFailure(error: Partial<NativePlaybackError>): boolean {
  const { domain = '', code = 0, codeName = '' } = error
  // The default replaces undefined only. A null or a number from the native side would get this
  // far, and startsWith would throw on it.
  if (typeof domain !== 'string') return false
  if (domain === 'NSURLErrorDomain') return NETWORK_URL_ERRORS.has(code)
  // Number or name is enough: with the code left out it becomes 0, which is not in the set, and
  // the name still decides.
  if (domain.startsWith('androidx.media3.')) {
    return NETWORK_PLAYER_CODES.has(code) || NETWORK_PLAYER_CODE_NAMES.has(codeName)
  }
  return NETWORK_EXCEPTIONS.has(domain)
}
