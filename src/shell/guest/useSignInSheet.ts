import { useCallback } from 'react'
import { useUnfinished } from '@/lib/session/sessionMemory'

/** Whether the sign-in sheet is open: a guest has asked for it, or the application did at the start. */
export function useSignInSheet(initiallyOpen: boolean) {
  // Undefined until the guest has asked for it or turned it down.
  const [choice, setChoice] = useUnfinished<boolean | undefined>('sign-in-sheet', () => undefined)
  return {
    isSheetOpen: choice ?? initiallyOpen,
    requireAccount: useCallback(() => setChoice(true), [setChoice]),
    closeSheet: useCallback(() => setChoice(false), [setChoice]), // and isn't asked again
  }
}
