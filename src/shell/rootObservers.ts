import type { RootObserver } from '@/lib/state/StateProvider'

/** Work that goes on for as long as somebody is signed in, whatever the screen shows. */
export const rootObservers: readonly RootObserver[] = []
