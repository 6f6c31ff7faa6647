import { useEffect, useEffectEvent } from 'react'
import { useUnfinished } from '@/lib/session/sessionMemory'

// A new session mounts every screen afresh, so the request is kept outside of them.
let awaitsNewAccount = false

/** The sign-in sheet of onboarding. `onSignedUp` is called once, when an account that was asked for is there. */
export function useSignIn(signedIn: boolean, onSignedUp: () => void) {
  const [isRequested, setIsRequested] = useUnfinished('onboarding-sign-in', () => false)
  const reportSignUp = useEffectEvent(onSignedUp)
  useEffect(() => {
    if (!signedIn || !awaitsNewAccount) return
    awaitsNewAccount = false
    reportSignUp()
  }, [signedIn])

  const request = (reason: 'existing' | 'signup' | null) => {
    awaitsNewAccount = reason === 'signup'
    setIsRequested(reason !== null)
  }
  return {
    isSheetOpen: isRequested && !signedIn,
    openForExisting: () => request('existing'),
    createAccount: () => (signedIn ? onSignedUp() : request('signup')),
    onAuthenticated: () => setIsRequested(false),
    close: () => request(null),
  }
}
