import { queryOptions } from '@tanstack/react-query'
import { accessTokenOwner, getAccessToken } from '@/lib/http/accessTokens'
import { httpFetch } from '@/lib/http/httpFetch'
import { clipDeliveryHeaders, type PlaybackGrant } from '@/lib/http/playbackSource'
import { asRecord } from '@/lib/valueChecks'
import { COURSE_SESSION_HEADER, coursePlayerUrl } from './courseUrl'

/** Admits the learner to the lesson page, and to the lesson's videos, for a few minutes. */
export type CourseDocumentGrant = {
  ticket: string
  /** Milliseconds since the epoch. */
  expiresAt: number
  /** Where the clips begin and end today, by clip id. */
  playbackWindows?: Readonly<Record<string, { digest: string; startMs: number; endMs: number }>>
  mediaPlayback?: MediaGrants
}

/** By "card id/material id", or by clip id. */
export type MediaGrants = Readonly<Record<string, PlaybackGrant>>

/** A grant, with whom and for whom it was made. */
export type CourseDocument = { origin: string; owner: string; grant: CourseDocumentGrant }

/** A grant that ends sooner is of no use for loading a page. */
export const SHORTEST_GRANT_MS = 60_000
const LONGEST_GRANT_MS = 720_000
const LONGEST_TICKET = 4096
const TOLERATED_CLOCK_ERROR_MS = 60_000
const WARM_FRESH_MS = 300_000
const WARM_TIMEOUT_MS = 10_000

export async function prepareCourseDocument(
  origin: string,
  lessonId: string,
  signal: AbortSignal,
): Promise<CourseDocumentGrant> {
  const token = await getAccessToken({ signal })
  if (!token) throw new Error('Course document requires a signed-in session.')
  const url = new URL(`/v1/course-web/sessions/${encodeURIComponent(lessonId)}`, origin)
  const headers = { Authorization: `Bearer ${token}`, ...clipDeliveryHeaders }
  const response = await httpFetch(url.href, { method: 'POST', headers, signal })
  if (!response.ok) throw new Error('Course document authorization is unavailable.')
  const grant = inDeviceTime(await response.json(), response.headers.get('date'))
  if (!isGrant(grant)) throw new Error('Invalid course document authorization.')
  return grant
}

/** The grant as the device's clock sees it, when that is wrong by more than answers take to arrive. */
function inDeviceTime(grant: unknown, serverDate: string | null): unknown {
  const aheadMs = Date.now() - Date.parse(serverDate ?? '')
  if (!(Math.abs(aheadMs) > TOLERATED_CLOCK_ERROR_MS)) return grant
  const shift = (value: unknown) => {
    const { expiresAt } = asRecord(value)
    return typeof expiresAt === 'number'
      ? { ...asRecord(value), expiresAt: expiresAt + aheadMs }
      : value
  }
  const media = Object.entries(asRecord(asRecord(grant).mediaPlayback))
  return {
    ...asRecord(shift(grant)),
    ...(media.length > 0 && {
      mediaPlayback: Object.fromEntries(media.map(([id, playback]) => [id, shift(playback)])),
    }),
  }
}

/** Concurrent callers share one grant. It isn't cached, so the next opening gets a new one. */
export function courseDocumentSessionQuery(owner: string, origin: string, lessonId: string) {
  return queryOptions({
    queryKey: ['course-document', owner, origin, lessonId],
    staleTime: 0,
    gcTime: 0,
    retry: false,
    queryFn({ signal }) {
      assertOwner(owner)
      return prepareCourseDocument(origin, lessonId, signal)
    },
  })
}

type WarmUp = {
  owner: string
  origin: string
  buildId: string
  lessonId: string
  signal: AbortSignal
}

/** Has the server get the lesson page ready, and so learns that it can. */
export function courseRendererWarmQuery({
  owner,
  origin,
  buildId,
  lessonId,
  signal: caller,
}: WarmUp) {
  return queryOptions({
    queryKey: ['course-renderer-warm', owner, origin, buildId],
    staleTime: WARM_FRESH_MS,
    retry: false,
    async queryFn({ client, signal }) {
      const { ticket } = await client.fetchQuery(
        courseDocumentSessionQuery(owner, origin, lessonId),
      )
      assertOwner(owner)
      const response = await httpFetch(`${coursePlayerUrl({ buildId }, origin)}?warm=1`, {
        headers: { [COURSE_SESSION_HEADER]: ticket },
        redirect: 'error',
        signal: AbortSignal.any([caller, signal]),
        timeout: WARM_TIMEOUT_MS,
      })
      // Not every phone's client refuses a redirect when it is told to.
      if (response.status !== 204 || response.redirected) {
        throw new Error('Course renderer warmup is unavailable.')
      }
      return true
    },
  })
}

function isGrant(value: unknown): value is CourseDocumentGrant {
  const { ticket, expiresAt } = asRecord(value)
  if (typeof ticket !== 'string' || typeof expiresAt !== 'number') return false
  const lifetime = expiresAt - Date.now()
  return (
    ticket.length <= LONGEST_TICKET &&
    /^[\w-]+\.[\w-]+$/.test(ticket) &&
    lifetime > SHORTEST_GRANT_MS &&
    lifetime <= LONGEST_GRANT_MS
  )
}

function assertOwner(owner: string): void {
  if (accessTokenOwner() !== owner) throw new Error('Course session changed.')
}
