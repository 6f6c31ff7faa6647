import { focusManager } from '@tanstack/react-query'
import { useEffect, useRef, useSyncExternalStore } from 'react'
import type { AccountProfile } from '@/account/AccountProfile'
import { useAuth } from '@/account/AuthProvider'
import { errorText } from '@/lib/errors/errorText'
import { debugLog } from '@/lib/telemetry/debugLog'

const isFocused = () => focusManager.isFocused()

/** Keeps name and picture fresh: at each sign-in, and when the learner returns after a while. */
export function useProfileRefresh(active: boolean): void {
  const { session, profile } = useAuth()
  const owner = session && JSON.stringify([session.user.id, session.id])
  const watched = useSyncExternalStore(focusManager.subscribe, isFocused, isFocused) && active
  useProfileWatch(profile, owner, { watched })
}

export function useProfileWatch(
  profile: AccountProfile,
  owner: string | null,
  { watched }: { watched: boolean },
): void {
  const isFirstResume = useRef(true)

  useEffect(() => {
    isFirstResume.current = true
    if (owner) profile.reload(owner).catch(logFailure)
  }, [owner, profile])

  useEffect(() => {
    if (!owner || !watched) return
    profile.resume(owner, isFirstResume.current)?.catch(logFailure)
    isFirstResume.current = false
    return () => profile.stop(owner)
  }, [owner, profile, watched])
}

function logFailure(error: unknown): void {
  debugLog('auth', 'profile_refresh_failed', { reason: errorText(error) })
}
