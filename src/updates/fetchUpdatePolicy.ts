/*
 * Asks the server for one platform's update policy and parses the answer. A failed request
 * rejects, while an answer without a usable policy ends as undefined, so callers can tell the two
 * apart.
 */
import { queryOptions } from '@tanstack/react-query'
import { appEnvironment } from '@/config/appEnvironment'
import { httpFetch } from '@/lib/http/httpFetch'
import { getDeviceQueryClient } from '@/lib/query/client'
import { parseRemoteNativeUpdatePolicy, type NativeUpdatePolicy } from './parseUpdatePolicy'

export async function fetchNativeUpdatePolicy(
  platform: string,
  timeoutMs: number,
): Promise<NativeUpdatePolicy | undefined> {
  const query = nativeUpdatePolicyQuery(platform, timeoutMs)
  // The session's client ends all its requests when a learner becomes known, as at every start.
  return (await getDeviceQueryClient().fetchQuery(query)) ?? undefined
}

export function nativeUpdatePolicyQuery(platform: string, timeoutMs: number) {
  // Nothing is cached or retried, but overlapping fetches for one platform share a request. The
  // timeout isn't in the key, so the first caller's applies.
  return queryOptions({
    queryKey: ['client-update-policy', platform],
    queryFn: async ({ signal }) => {
      const url = `${appEnvironment.apiBaseUrl}/v1/client/update-policy?platform=${platform}`
      const response = await httpFetch(url, { timeout: timeoutMs, signal })
      if (!response.ok) throw new Error(`HTTP ${response.status}`)
      // A query function may not return undefined, so a refused body travels as null.
      return parseRemoteNativeUpdatePolicy(await response.json()) ?? null
    },
    staleTime: 0,
    gcTime: 0,
    retry: false,
    networkMode: 'always',
  })
}
