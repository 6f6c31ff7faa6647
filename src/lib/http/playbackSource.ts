import { debugLog } from '@/lib/telemetry/debugLog'
import { asRecord, isDigest, isFilled } from '@/lib/valueChecks'
import { currentAccountId, getAccessToken } from './accessTokens'

/** Tells the server that clips may come with a grant to play them. */
export const clipDeliveryHeaders = { 'X-Mivelo-Clip-Delivery': '1' } as const

/** Lets its holder play one clip for a while. */
export type PlaybackGrant = {
  ticket: string
  /** Milliseconds since the epoch. */
  expiresAt: number
  /** The digest of an excerpt that is stored on its own, and where in the clip it lies. */
  view?: string
  startMs?: number
  endMs?: number
}

/** What the player opens. */
export type PlaybackSource = {
  uri: string
  headers: Record<string, string>
  expiresAt?: number
  window?: { startMs: number; endMs: number }
}

/** Undefined when the grant is invalid or has expired. */
export function playbackSourceFromGrant(
  mediaBaseUrl: string,
  digest: string,
  grant: PlaybackGrant | null | undefined,
): PlaybackSource | undefined {
  const { ticket, expiresAt, view, startMs, endMs } = asRecord(grant)
  const isValid = isTicket(ticket) && typeof expiresAt === 'number' && expiresAt > Date.now()
  if (!isValid || !isDigest(digest)) return undefined
  const source = { headers: {}, expiresAt }
  const query = `?playback=${encodeURIComponent(ticket)}`
  if (view === undefined || view === null) {
    return { uri: mediaUrl(mediaBaseUrl, digest) + query, ...source }
  }
  const ordered = isOffset(startMs) && isOffset(endMs) && endMs > startMs
  if (!isDigest(view) || !ordered) return undefined
  return { uri: mediaUrl(mediaBaseUrl, view) + query, ...source, window: { startMs, endMs } }
}

/** A source for the signed-in learner. Without a token it may still play what is on the device. */
export async function preparePlaybackSource(
  mediaBaseUrl: string,
  digest: string,
  signal: AbortSignal,
): Promise<PlaybackSource> {
  if (!isDigest(digest)) throw new Error('Invalid media digest.')
  const token = await getAccessToken({ signal }).catch((error: unknown) => {
    const reason = error instanceof Error ? error.name : 'unknown'
    debugLog('media', 'playback token failed', { outcome: 'swallowed', reason })
    return null
  })
  if (!token && !currentAccountId()) {
    throw new Error('Media playback requires a signed-in session.')
  }
  signal.throwIfAborted()
  return {
    uri: mediaUrl(mediaBaseUrl, digest),
    headers: token ? { Authorization: `Bearer ${token}` } : {},
  }
}

function mediaUrl(mediaBaseUrl: string, digest: string): string {
  return `${mediaBaseUrl.replace(/\/$/, '')}/v1/media/${digest}`
}

/** Half a surrogate pair can't be put into an address. */
function isTicket(value: unknown): value is string {
  return isFilled(value) && !/\p{Surrogate}/u.test(value)
}

function isOffset(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}
