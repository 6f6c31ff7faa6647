import { appEnvironment } from '@/config/appEnvironment'
import { decodeBase64 } from '@/lib/decodeBase64'
import { currentAccountId, currentSessionId, getAccessToken } from '@/lib/http/accessTokens'
import { httpFetch, REQUEST_TIMEOUT_MS } from '@/lib/http/httpFetch'
import { runAccountOperation } from '@/lib/query/accountState'
import { debugFail } from '@/lib/telemetry/debugLog'
import { captureFault } from '@/lib/telemetry/monitoring'
import { isRecord } from '@/lib/valueChecks'
import { reportSyncRefusal } from './reportSyncRefusal'
import { StateContract } from './stateContract'
import { SyncHttpError } from './uploadErrors'

/** Where the account's replica is streamed from, and with which token. */
export type SyncCredentials = { endpoint: string; token: string }

type SyncTokenResponse = { token?: string; powersyncUrl?: string; stateContract?: string }

/** Null when nobody is signed in. Fails when the server speaks another state contract. */
export async function fetchSyncCredentials(signal: AbortSignal): Promise<SyncCredentials | null> {
  if (!currentAccountId() || !currentSessionId()) return null
  return runAccountOperation(async (lease) => {
    const accessToken = await getAccessToken({ signal: lease.signal })
    lease.assertCurrent()
    if (!accessToken) return null
    const response = await httpFetch(`${appEnvironment.apiBaseUrl}/v1/sync/token`, {
      headers: { Authorization: `Bearer ${accessToken}` },
      timeout: REQUEST_TIMEOUT_MS.default,
      signal: lease.signal,
    })
    if (!response.ok) throw refusedCredentials(response, accessToken)
    const { token, powersyncUrl, stateContract } = ((await response.json()) ??
      {}) as SyncTokenResponse
    if (!token || !powersyncUrl) throw invalidCredentials(response)
    if (stateContract !== StateContract.contract) {
      throw new Error('The server state contract is incompatible; local data is retained.')
    }
    return { endpoint: powersyncUrl, token }
  }, signal)
}

/** Whose data a sync token opens: the account's id at the sync service. */
export function syncTokenSubject(token: string): string | undefined {
  return textOf(decodeJwtSection(token.split('.')[1] ?? '')?.sub)
}

function refusedCredentials(response: Response, accessToken: string): Error {
  const { status } = response
  const requestId = response.headers.get('x-request-id') ?? undefined
  debugFail('sync', 'fetchCredentials failed', { status, requestId, jwt: jwtSummary(accessToken) })
  reportSyncRefusal({
    code: 'fetch_credentials_failed',
    request: 'credentials request',
    status,
    requestId,
  })
  return new SyncHttpError(status, 'token request')
}

function invalidCredentials(response: Response): Error {
  const { status } = response
  const requestId = response.headers.get('x-request-id') ?? undefined
  debugFail('sync', 'fetchCredentials invalid response', { status, requestId })
  captureFault({
    domain: 'sync',
    code: 'fetch_credentials_invalid',
    message: 'PowerSync token response is missing connection fields',
    fingerprint: ['sync', 'fetch_credentials_invalid'],
    tags: { status },
    extra: { requestId },
  })
  return new Error('PowerSync token response is missing connection fields.')
}

/** What can be logged of an access token to find out why it was refused: no secret, and no id. */
function jwtSummary(token: string): Record<string, unknown> {
  const parts = token.split('.')
  if (parts.length !== 3 || parts.includes('')) return { shape: 'invalid' }
  const header = decodeJwtSection(parts[0]!)
  const payload = decodeJwtSection(parts[1]!)
  const secondsLeft = (time: unknown) =>
    typeof time === 'number' && time !== 0 ? Math.floor(time - Date.now() / 1000) : undefined
  try {
    return {
      shape: header && payload ? 'valid' : 'undecodable',
      algorithm: textOf(header?.alg),
      keyId: textOf(header?.kid),
      issuerHost: hostOf(payload?.iss),
      authorizedPartyHost: hostOf(payload?.azp),
      authorizedPartyPresent: Boolean(payload?.azp),
      subjectFormat: /^user_[a-z\d]+$/i.test(textOf(payload?.sub) ?? '')
        ? 'clerk_user'
        : 'invalid_or_missing',
      sessionFormat: /^sess_[a-z\d]+$/i.test(textOf(payload?.sid) ?? '')
        ? 'clerk_session'
        : 'invalid_or_missing',
      sessionStatus: textOf(payload?.sts),
      expiresInSeconds: secondsLeft(payload?.exp),
      notBeforeInSeconds: secondsLeft(payload?.nbf),
    }
  } catch {
    return { shape: 'claim_url_invalid' }
  }
}

function decodeJwtSection(section: string): Record<string, unknown> | undefined {
  try {
    const bytes = Uint8Array.from(decodeBase64(section) ?? '', (byte) => byte.charCodeAt(0))
    const value: unknown = JSON.parse(new TextDecoder().decode(bytes))
    return isRecord(value) ? value : undefined
  } catch {
    return undefined
  }
}

const hostOf = (claim: unknown) => (typeof claim === 'string' ? new URL(claim).host : undefined)
const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)
