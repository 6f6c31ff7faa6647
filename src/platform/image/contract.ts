import type { ComponentType } from 'react'
import type { SharedRefType } from 'expo'
import type { ImageStyle, StyleProp } from 'react-native'

/** One that is packaged, one with an address, or one that a phone has decoded already. */
export type Picture =
  number | { uri: string; headers?: Record<string, string> } | SharedRefType<'image'>

export type ImageProps = {
  source: Picture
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
