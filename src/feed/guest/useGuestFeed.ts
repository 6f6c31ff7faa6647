import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { GuestFeed } from './GuestFeed'
import { GUEST_FRESH_MS, readVertical } from './guestReads'
import type { GuestStore } from './guestStore'

const mayReadAgain = (error: Error | null) => !error || isRecoverableNetworkError(error)

/** A guest's feed, whose words and grants are kept fresh while it is visible. */
export function useGuestFeed(
  { supportLanguage, visible }: { supportLanguage: string; visible: boolean },
  store: GuestStore,
) {
  const [feed] = useState(() => new GuestFeed(store))
  const { state, saveFailure } = useSyncExternalStore(feed.subscribe, feed.getSnapshot)
  const client = useQueryClient()
  const queryKey = ['guest-preview', supportLanguage]
  const { data, error } = useQuery({
    queryKey,
    queryFn: ({ signal }) => readVertical(supportLanguage, signal, store),
    enabled: visible,
    staleTime: GUEST_FRESH_MS,
    // A feed that is opened again, as after a lost connection, begins where the guest left it, and not
    // where an earlier result did.
    gcTime: 0,
    refetchInterval: (query) => mayReadAgain(query.state.error) && GUEST_FRESH_MS,
    refetchOnWindowFocus: false,
    refetchOnReconnect: (query) => !state && mayReadAgain(query.state.error),
    // Every result counts, also an equal one: it is what loads a next row again that has failed.
    structuralSharing: false,
  })

  useLayoutEffect(() => feed.setSupportLanguage(supportLanguage), [feed, supportLanguage])
  const receive = useEffectEvent(() => data && feed.receive(data, { visible }))
  useLayoutEffect(() => receive(), [data])
  useEffect(() => () => feed.stop(), [feed])

  const token = state?.token
  useEffect(() => {
    if (!visible || !token) return
    feed.renewSoon()
    const timer = setInterval(() => feed.renewSoon(), GUEST_FRESH_MS)
    return () => {
      clearInterval(timer)
      feed.dropWaitingSelection()
    }
  }, [feed, visible, token, supportLanguage])

  return {
    feed,
    state,
    saveFailure,
    /** What takes the place of the whole feed. */
    failure: saveFailure ?? (state ? null : error),
    restart(): void {
      feed.reset()
      void client.resetQueries({ queryKey, exact: true })
    },
  }
}
