import {
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import {
  type AccessTokenProvider,
  accessTokenOwner,
  bindAccessTokenProvider,
  subscribeAccessTokenOwner,
} from '@/lib/http/accessTokens'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import type { KitSession, SignInKitState } from '@/platform/sign-in-kit/contract'
import { serviceErrorCodes } from './accountErrors'
import { signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { clearDeletedAccount } from './deletionNote'
import type { SignInOperations } from './signInOperations'

/** The kit's session, once its tokens are served, and none any more as soon as it has ended. */
export function useSessionBinding(kit: SignInKitState, operations: SignInOperations) {
  const kitSession = kit.session
  const [endedId, setEndedId] = useState<string | null>(null)
  /** The clean-up after a session. It is "shown", as loading, only when a token was refused in use. */
  const [cleanUp, setCleanUp] = useState<'none' | 'quiet' | 'shown'>('none')
  const latest = useRef<KitSession | null>(null)
  /** The ended session as token requests see it: they can't wait for the next render. */
  const endedMark = useRef<string | null>(null)
  const previousId = useRef<string | null>(null)

  const session = kitSession?.id === endedId ? null : kitSession
  const sessionId = session?.id ?? null
  const accountId = session?.userId ?? null
  const externalId = session?.externalUserId ?? null
  const owner = JSON.stringify([accountId, sessionId])
  const boundOwner = useSyncExternalStore(subscribeAccessTokenOwner, accessTokenOwner)
  const ready =
    kit.sessionLoaded &&
    kit.userLoaded &&
    boundOwner === owner &&
    // The next session waits for the clean-up of the one before, which still closes its files.
    (!session || (session.userId === kit.user?.id && cleanUp === 'none'))

  const markEnded = useCallback(
    (id: string | null, pause: 'quiet' | 'shown' = 'quiet') => {
      if (id === endedMark.current) return
      endedMark.current = id
      setEndedId(id)
      if (!id) return
      setCleanUp(pause)
      // Not after the clean-up: by then the learner may have a code for the next sign-in.
      operations.clearFlow()
    },
    [operations],
  )

  useLayoutEffect(() => void (latest.current = kitSession), [kitSession])

  useLayoutEffect(() => {
    if (!kit.sessionLoaded) return
    const isServed = () =>
      latest.current?.id === sessionId &&
      endedMark.current !== sessionId &&
      !operations.isRevoked(sessionId)
    const getToken: AccessTokenProvider = async (options) => {
      if (!latest.current || !isServed()) return null
      try {
        const token = await latest.current.getToken(options)
        return isServed() ? token : null
      } catch (error) {
        if (latest.current?.id !== sessionId) return null
        if ((error as { status?: unknown } | null)?.status === 401) {
          // While signing out, the session has ended because the learner wanted it to.
          if (endedMark.current !== sessionId && !operations.isEnding(sessionId)) {
            debugLog('auth', 'session_ended', { reason: 'http_401' })
            markEnded(sessionId, 'shown')
          }
          return null
        }
        const expected =
          isRecoverableNetworkError(error) || (error as Error | null)?.name === 'AbortError'
        debugFail('auth', 'get_token_failed', { reason: reasonFrom(error), expected })
        throw error instanceof Error ? error : new Error(reasonFrom(error))
      }
    }
    // Never unbound, only replaced. This goes with all screens when the connection is lost, and what
    // the learner has just done must still be written.
    bindAccessTokenProvider(getToken, accountId, sessionId, externalId)
  }, [kit.sessionLoaded, accountId, sessionId, externalId, markEnded, operations])

  const kitSessionId = kitSession?.id ?? null
  useEffect(() => {
    if (!kit.sessionLoaded) return
    const before = previousId.current
    previousId.current = kitSessionId
    if (kitSessionId) {
      if (endedMark.current && endedMark.current !== kitSessionId) markEnded(null)
    } else if (before && !operations.isEnding(before)) {
      markEnded(before)
    }
  }, [kit.sessionLoaded, kitSessionId, markEnded, operations])

  useEffect(() => {
    // The application may have been closed before the session's end could be noticed.
    if (!kit.sessionLoaded || kitSessionId || endedMark.current) return
    clearDeletedAccount().catch((error) =>
      debugFail('auth', 'deleted_account_cleanup_failed', { reason: reasonFrom(error) }),
    )
  }, [kit.sessionLoaded, kitSessionId])

  const leaveSession = useEffectEvent(() => kit.leaveSession())
  useEffect(() => {
    if (!endedId) return
    const isCurrent = () => latest.current?.id === endedId
    const leaveEndedSession = async () => {
      if (latest.current && !isCurrent()) return // somebody has signed in since
      await signOutPreservingUserData(async () => {
        if (isCurrent()) await leaveSession()
      })
      await clearDeletedAccount()
    }
    leaveEndedSession()
      .catch((error) =>
        debugFail('auth', 'ended_session_cleanup_failed', { reason: reasonFrom(error) }),
      )
      .finally(() => setCleanUp('none'))
  }, [endedId])

  return {
    sessionId,
    owner,
    ready,
    loading: !ready || cleanUp === 'shown',
    requiresSignIn: endedId !== null && !session,
  }
}

/** A few words on a failure, for the log. */
export function reasonFrom(error: unknown): string {
  if (error instanceof Error && error.message) return error.message
  return serviceErrorCodes(error)[0] ?? 'unknown'
}
