import { Image as ExpoImage } from 'expo-image'
import type { PlatformImage } from './contract'

export const Image: PlatformImage = ({ source, fit, style, label, onDisplay, onError }) => (
  <ExpoImage
    source={source}
    contentFit={fit}
    transition={null}
    style={style}
    accessible={label !== undefined}
    accessibilityLabel={label}
    accessibilityIgnoresInvertColors // or Smart Invert shows a negative
    onDisplay={onDisplay}
    onError={({ error }) => onError?.(error)}
  />
)
