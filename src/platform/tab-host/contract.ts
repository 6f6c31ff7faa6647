import type { ComponentType, ReactNode } from 'react'

/** Where the host stands. Its provenance rises with every change, so that late events can be recognised. */
export type TabHostState = { selectedScreenKey: string; provenance: number }

export type TabHostScreen = {
  key: string
  title: string
  /** The host itself may not switch to this screen. */
  preventSelection: boolean
  content: ReactNode
}

/**
 * Holds the main pages, one of them in view. It is asked for a page and reports once it stands
 * there, or why not: in both cases it tells its state.
 */
export type TabHost = ComponentType<{
  screens: readonly TabHostScreen[]
  /** `baseProvenance` is the highest one that was reported. */
  request: { selectedScreenKey: string; baseProvenance: number }
  onReport: (state: TabHostState) => void
}>
