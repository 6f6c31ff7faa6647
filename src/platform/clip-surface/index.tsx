import { requireNativeView, requireOptionalNativeModule } from 'expo'
import type { ViewProps } from 'react-native'
import { unwrapped } from '../nativeEvents'
import type { WithNativeEvents } from '../nativeEvents'
import type { ClipSurface, ClipSurfaceProps } from './contract'
import { PhoneSurface } from './phone/PhoneSurface'

function linkedSurface(): ClipSurface {
  const Surface = requireNativeView<
    WithNativeEvents<ClipSurfaceProps> &
      Pick<ViewProps, 'pointerEvents' | 'aria-hidden' | 'accessibilityIgnoresInvertColors'>
  >('PeltoPlayback', 'ClipSurface')
  return (props) => (
    <Surface
      {...props}
      pointerEvents="none"
      aria-hidden
      accessibilityIgnoresInvertColors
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
