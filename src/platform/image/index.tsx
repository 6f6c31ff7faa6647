import { Image as ExpoImage } from 'expo-image'
import { memo } from 'react'
import type { ImageProps, PlatformImage } from './contract'

// In a browser, expo-image 58 measures its box each time that it is drawn, which forces a layout. Once it
// doesn't, `memo` can go.
export const Image: PlatformImage = memo(function Image({
  source,
  fit,
  style,
  label,
  onDisplay,
  onError,
}: ImageProps) {
  return (
    <ExpoImage
      source={source}
      contentFit={fit}
      transition={null}
      style={style}
      accessible={label !== undefined}
      accessibilityLabel={label}
      onDisplay={onDisplay}
      onError={({ error }) => onError?.(error)}
    />
  )
})
