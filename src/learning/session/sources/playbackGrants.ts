import { useQuery } from '@tanstack/react-query'
import { useRef } from 'react'
import { appApi } from '@/lib/app-api/appApi'
import type { PlaybackGrant } from '@/lib/http/playbackSource'
import { asUuid } from '@/lib/ids/publicIds'
import { queryOwner } from '@/lib/query/accountSession'
import { requestQuery } from '@/lib/query/requestQuery'

/** By the UUID of the clip. A clip that the server grants nothing for is missing. */
export type PlaybackGrants = Readonly<Record<string, PlaybackGrant | undefined>>

/** A grant is renewed this long before it runs out. */
export const GRANT_RENEWAL_LEAD_MS = 60_000
export const GRANT_RENEWAL_BACKOFF_MS = 15_000
export const GRANTS_PER_REQUEST = 40
const SURELY_LASTING_MS = 300_000

export function readFeedPlaybackGrants(
  clipIds: readonly string[],
  signal?: AbortSignal,
): Promise<PlaybackGrants> {
  const uuids = [...new Set(clipIds.flatMap((id) => asUuid('clp_', id) ?? []))].sort()
  return requestQuery(
    ['clip-playback', ...queryOwner(), uuids],
    async (shared) => {
      const answer = await appApi.refreshClipPlayback(uuids, shared)
      const grants = (answer as { grants?: PlaybackGrants }).grants ?? {}
      return Object.fromEntries(
        Object.entries(grants).map(([id, grant]) => [id, inDeviceTime(grant)]),
      )
    },
    signal,
  )
}

/** A new grant lasts for minutes. If it doesn't seem to, the device's clock is ahead. */
const inDeviceTime = (grant: PlaybackGrant | undefined) => {
  const expiresAt = Date.now() + SURELY_LASTING_MS
  return grant && !(grant.expiresAt > expiresAt) ? { ...grant, expiresAt } : grant
}

/** The grant of a clip that is named in any of its forms. */
export const grantOf = (grants: PlaybackGrants | undefined, clipId: string) =>
  grants?.[asUuid('clp_', clipId) ?? '']

export const isGrantLasting = (grant: PlaybackGrant | undefined): boolean =>
  grant !== undefined && grant.expiresAt > Date.now() + GRANT_RENEWAL_LEAD_MS

/** Keeps the grants of a screen's clips valid. A clip that the data lacks keeps its own grant. */
export function useBatchClipPlayback(
  key: string,
  clips: readonly { clipId: string; playback?: PlaybackGrant }[],
  enabled: boolean,
) {
  const own = new Map(clips.map(({ clipId, playback }) => [asUuid('clp_', clipId), playback]))
  const ids = [...own.keys()].filter((id) => id !== null).sort()
  const isRetried = useRef(false)
  const { data, isFetching, refetch } = useQuery({
    queryKey: ['clip-playback-views', ...queryOwner(), key, ids],
    enabled: enabled && ids.length > 0,
    retry: false,
    async queryFn({ client, queryKey, signal }): Promise<PlaybackGrants> {
      const held = client.getQueryData<PlaybackGrants>(queryKey)
      const grants: Record<string, PlaybackGrant | undefined> = {}
      for (const id of ids) {
        const grant = laterOf(own.get(id), held?.[id])
        if (isGrantLasting(grant)) grants[id] = grant
      }
      const due = ids.filter((id) => isRetried.current || !grants[id])
      isRetried.current = false
      for (let start = 0; start < due.length; start += GRANTS_PER_REQUEST) {
        const batch = due.slice(start, start + GRANTS_PER_REQUEST)
        Object.assign(grants, await readFeedPlaybackGrants(batch, signal))
      }
      return grants
    },
    refetchInterval: ({ state }) => enabled && untilRenewal(state.data ?? {}),
  })
  return {
    data,
    isFetching,
    /** For a learner who tries again: the server may refuse a grant that seems valid here. */
    refetch() {
      isRetried.current = true
      return refetch()
    },
  }
}

const laterOf = (own: PlaybackGrant | undefined, held: PlaybackGrant | undefined) =>
  held && (!own || held.expiresAt > own.expiresAt) ? held : own

function untilRenewal(grants: PlaybackGrants): number {
  const expiries = Object.values(grants).flatMap((grant) => grant?.expiresAt ?? [])
  if (expiries.length === 0) return GRANT_RENEWAL_LEAD_MS
  const due = Math.min(...expiries) - GRANT_RENEWAL_LEAD_MS
  return Math.max(GRANT_RENEWAL_BACKOFF_MS, due - Date.now())
}
