import { Image as ExpoImage } from 'expo-image'
import { memo } from 'react'
import type { ImageProps, PlatformImage } from './contract'

// In a browser the kit's image forces a layout each time that it is drawn.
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
