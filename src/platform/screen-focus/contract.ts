import type { ComponentType, ReactNode } from 'react'

/**
 * Stands around a screen of the stack, and leads the keyboard back to where it was in it when the screen
 * above has been closed.
 */
export type ScreenFocus = ComponentType<{ inFront: boolean; children: ReactNode }>
