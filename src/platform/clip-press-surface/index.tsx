import { requireNativeView, requireOptionalNativeModule } from 'expo'
import { Pressable } from 'react-native'
import type { ClipPressSurface, ClipPressSurfaceProps } from './contract'

const PhonePressSurface: ClipPressSurface = ({
  interactionEnabled,
  holdEnabled,
  onTap,
  onHold,
  onAccessibilityTap: _sameAsTap,
  ...rest
}) => (
  <Pressable
    {...rest}
    disabled={!interactionEnabled}
    onPress={onTap}
    // Without any, a hold would count as a tap when the finger leaves.
    onLongPress={holdEnabled ? onHold : ignore}
  />
)

const ignore = () => {}

export const NativeClipPressSurface: ClipPressSurface = requireOptionalNativeModule('PeltoPlayback')
  ? requireNativeView<ClipPressSurfaceProps>('PeltoPlayback', 'ClipPressSurface')
  : PhonePressSurface
