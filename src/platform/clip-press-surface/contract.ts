import type { ComponentType } from 'react'
import type { ViewProps } from 'react-native'

export type ClipPressSurfaceProps = ViewProps & {
  /** Reports gestures at all. */
  interactionEnabled: boolean
  /** Tells a hold from a tap. */
  holdEnabled: boolean
  onTap: () => void
  onHold: () => void
  /** A tap by a screen reader. */
  onAccessibilityTap: () => void
}

/** Lies over a clip's picture and tells a tap from a hold, without getting in the way of swipes. */
export type ClipPressSurface = ComponentType<ClipPressSurfaceProps>
