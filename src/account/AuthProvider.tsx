import {
  createContext,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  type PropsWithChildren,
} from 'react'
import { markStartup } from '@/lib/startup/startupMilestones'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { setTelemetryUser } from '@/lib/telemetry/monitoring'
import { bindProductAccount } from '@/lib/reporting/productAnalytics'
import { signInKit } from '@/platform/sign-in-kit'
import { AccountProfile } from './AccountProfile'
import { createSignInOperations, type SignInOperations } from './signInOperations'
import { useSessionBinding } from './useSessionBinding'

export type AuthSession = {
  id: string
  user: {
    /** The application's account id. */
    id: string
    email?: string
  }
}

export type Auth = Omit<
  SignInOperations,
  'connect' | 'clearFlow' | 'giveUpRunning' | 'isEnding' | 'isRevoked' | 'signOut'
> & {
  profile: AccountProfile
  loading: boolean
  /** A session ended without the learner signing out, and nobody has signed in since. */
  requiresSignIn: boolean
  session: AuthSession | null
  signOut: () => Promise<void>
}

const AuthContext = createContext<Auth | null>(null)

/** Who is signed in, and everything that changes it. */
export function AuthProvider({ children }: PropsWithChildren) {
  const kit = signInKit.useSignInKit()
  const [profile] = useState(() => new AccountProfile())
  // They know which code is on its way to whom.
  const [operations] = useUnfinished('sign-in-operations', createSignInOperations, (left) => {
    left.giveUpRunning()
    return left
  })
  useLayoutEffect(() => operations.connect(kit), [operations, kit])
  const { ready, loading, requiresSignIn, owner, sessionId } = useSessionBinding(kit, operations)
  const accountId = ready && sessionId ? (kit.user?.id ?? null) : null
  const email = (accountId && kit.user?.primaryEmailAddress) || undefined

  useLayoutEffect(() => {
    if (ready) profile.bind(sessionId ? owner : null, kit.user)
    else profile.bind(null, null)
  }, [profile, ready, sessionId, owner, kit.user])
  useLayoutEffect(() => () => profile.bind(null, null), [profile])

  useEffect(() => {
    bindProductAccount(ready ? accountId : undefined)
    setTelemetryUser(accountId ? { id: accountId, ...(email && { email }) } : null)
  }, [ready, accountId, email])

  const loaded = kit.sessionLoaded && kit.userLoaded
  useEffect(() => {
    if (loaded) markStartup('auth_loaded')
  }, [loaded])

  const session = useMemo<AuthSession | null>(
    () =>
      sessionId && accountId
        ? { id: sessionId, user: { id: accountId, ...(email && { email }) } }
        : null,
    [sessionId, accountId, email],
  )
  const auth = useMemo<Auth>(() => {
    const signOut = () => operations.signOut(sessionId)
    return { ...operations, signOut, profile, loading, requiresSignIn, session }
  }, [operations, sessionId, profile, loading, requiresSignIn, session])
  return <AuthContext value={auth}>{children}</AuthContext>
}

export function useAuth(): Auth {
  const auth = useContext(AuthContext)
  if (!auth) throw new Error('useAuth must be used inside AuthProvider.')
  return auth
}
