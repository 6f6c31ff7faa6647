import { requireNativeView } from 'expo'
import { unwrapped } from '../nativeEvents'
import type { WithNativeEvents } from '../nativeEvents'
import type { ClipSurface, ClipSurfaceProps } from './contract'

const Surface = requireNativeView<
  WithNativeEvents<ClipSurfaceProps> & { pointerEvents: 'none'; 'aria-hidden': true }
>('PeltoPlayback', 'ClipSurface')

export const NativeClipSurface: ClipSurface = (props) => (
  <Surface
    {...props}
    pointerEvents="none"
    aria-hidden
    onGeometry={unwrapped(props.onGeometry)}
    onStatus={unwrapped(props.onStatus)}
    onPosition={unwrapped(props.onPosition)}
    onFailure={unwrapped(props.onFailure)}
  />
)
