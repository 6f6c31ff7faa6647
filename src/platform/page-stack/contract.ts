import type { ComponentType, ReactNode } from 'react'

export type StackPage = {
  key: string
  presentation: 'push' | 'modal'
  /** Neither a swipe nor the system may remove it. */
  preventDismiss: boolean
  content: ReactNode
}

export type PageEvent = 'will_appear' | 'appear' | 'will_disappear' | 'disappear' | 'layout'
export type PageSize = { width: number; height: number }

export type PageStackProps = {
  /** The prefix of the names by which the platform knows the pages. */
  name: string
  /** The lowest first. Covered pages stay mounted and active. */
  pages: readonly StackPage[]
  /** After every push and pop the new top page reports `appear`, once it is at rest. */
  onEvent: (key: string, event: PageEvent, size?: PageSize) => void
  /** The platform has removed the page by itself. */
  onDismiss: (key: string) => void
}

/** Pages over each other within one screen. */
export type PageStack = ComponentType<PageStackProps>
