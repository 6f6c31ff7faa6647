import type { ReactNode } from 'react'

/** What the gallery draws of one component. Kept beside the component, in `X.states.tsx`. */
export type ComponentStates = {
  name: string
  /** The background that the component usually lies on. */
  ground?: 'canvas' | 'sheet' | 'media'
  /** By what is special about each state. Drawn when shown, so that texts follow the language. */
  states: Readonly<Record<string, () => ReactNode>>
}
