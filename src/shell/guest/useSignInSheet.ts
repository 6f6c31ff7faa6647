import { useCallback, useState } from 'react'

/** Whether the sign-in sheet is open: a guest has asked for it, or the application did at the start. */
export function useSignInSheet(initiallyOpen: boolean) {
  const [requested, setRequested] = useState(false)
  const [dismissed, setDismissed] = useState(false)
  return {
    isSheetOpen: requested || (initiallyOpen && !dismissed),
    requireAccount: useCallback(() => setRequested(true), []),
    closeSheet: useCallback(() => {
      setRequested(false)
      setDismissed(true) // who has turned it down once isn't asked again
    }, []),
  }
}
