import { View } from 'react-native'
import { createMountedViews } from '../mountedViews'
import type { ClipSurface, ClipSurfaceProps } from './contract'

const { useMountedView, list } = createMountedViews<ClipSurfaceProps>()

/** Nothing plays in Node.js: a test sends the player's events through these props. */
export const mountedSurfaces = list

export const NativeClipSurface: ClipSurface = (props) => {
  useMountedView(props)
  return <View testID={props.testID} style={props.style} aria-hidden />
}
