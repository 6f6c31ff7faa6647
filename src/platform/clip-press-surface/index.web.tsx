import { Pressable } from 'react-native'
import type { ClipPressSurface } from './contract'

export const NativeClipPressSurface: ClipPressSurface = ({
  interactionEnabled,
  holdEnabled,
  onTap,
  onHold,
  onAccessibilityTap: _sameAsTap,
  onAccessibilityAction: _noSuchActions,
  accessibilityActions: _actions,
  ...rest
}) => (
  <Pressable
    {...rest}
    className="-outline-offset-2" // it may be as wide as the screen
    disabled={!interactionEnabled}
    onPress={onTap}
    // Without any, a hold would count as a tap when the finger leaves.
    onLongPress={holdEnabled ? onHold : ignore}
  />
)

const ignore = () => {}
