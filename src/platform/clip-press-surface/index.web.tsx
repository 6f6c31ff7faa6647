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
    disabled={!interactionEnabled}
    onPress={onTap}
    onLongPress={holdEnabled ? onHold : undefined}
  />
)
