import { requireNativeView, requireOptionalNativeModule } from 'expo'
import { unwrapped } from '../nativeEvents'
import type { WithNativeEvents } from '../nativeEvents'
import type { ClipSurface, ClipSurfaceProps } from './contract'
import { PhoneSurface } from './phone/PhoneSurface'

function linkedSurface(): ClipSurface {
  const Surface = requireNativeView<
    WithNativeEvents<ClipSurfaceProps> & { pointerEvents: 'none'; 'aria-hidden': true }
  >('PeltoPlayback', 'ClipSurface')
  return (props) => (
    <Surface
      {...props}
      pointerEvents="none"
      aria-hidden
      onGeometry={unwrapped(props.onGeometry)}
      onStatus={unwrapped(props.onStatus)}
      onPosition={unwrapped(props.onPosition)}
      onFailure={unwrapped(props.onFailure)}
      onOutsidePause={unwrapped(props.onOutsidePause)}
    />
  )
}

export const NativeClipSurface: ClipSurface = requireOptionalNativeModule('PeltoPlayback')
  ? linkedSurface()
  : PhoneSurface
