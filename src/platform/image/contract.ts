import type { ComponentType } from 'react'
import type { ImageStyle, StyleProp } from 'react-native'

export type ImageProps = {
  /** A packaged picture, or one from the network. */
  source: number | { uri: string; headers?: Record<string, string> }
  /** Fills its box and is cropped, or is shown whole. */
  fit: 'cover' | 'contain'
  style?: StyleProp<ImageStyle>
  /** What the picture says. Without a text it is decoration. */
  label?: string
  /** The picture can be seen now. */
  onDisplay?: () => void
  onError?: (reason: string) => void
}

export type PlatformImage = ComponentType<ImageProps>
