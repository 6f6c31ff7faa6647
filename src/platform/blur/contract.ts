import type { ComponentType, ReactNode } from 'react'

export type BlurredProps = {
  /** From 1 to 100. */
  intensity: number
  children?: ReactNode
}

/** Shows its content as through frosted glass. */
export type BlurredView = ComponentType<BlurredProps>
