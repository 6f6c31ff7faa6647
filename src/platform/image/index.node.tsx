import { StyleSheet } from 'react-native'
import type { PlatformImage } from './contract'

/** Pictures don't load here: tests tell the element that it has loaded, or failed. */
export const Image: PlatformImage = ({ source, fit, style, label = '', onDisplay, onError }) => (
  <img
    src={typeof source === 'object' && 'uri' in source ? source.uri : String(source)}
    alt={label}
    style={{ ...(StyleSheet.flatten(style) as object), objectFit: fit }}
    onLoad={onDisplay}
    onError={() => onError?.('not found')}
  />
)
