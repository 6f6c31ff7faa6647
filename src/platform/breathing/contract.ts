import type { ComponentType, ReactNode } from 'react'

/** Fills its parent, and fades its children out and in for ever. The script has no part in a frame. */
export type Breathing = ComponentType<{ periodMs: number; minOpacity: number; children: ReactNode }>
