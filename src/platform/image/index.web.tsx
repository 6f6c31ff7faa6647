import { Image as ExpoImage } from 'expo-image'
import { memo } from 'react'
import type { ImageProps, PlatformImage } from './contract'

// expo-image 58 measures its box each time that it is drawn, which forces a layout. Once it doesn't,
// `memo` can go.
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
      onLoad={onDisplay && (({ source: { url } }) => void decode(url).then(onDisplay))}
      onError={({ error }) => onError?.(error)}
    />
  )
})

/** A browser may draw a picture later than it reports it as loaded: when it is decoded. */
async function decode(url: string): Promise<void> {
  const picture = document.createElement('img')
  picture.src = url
  await picture.decode().catch(() => {})
}
