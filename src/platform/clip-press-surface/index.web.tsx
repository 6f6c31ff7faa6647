import { Pressable } from 'react-native'
import type { GestureResponderEvent } from 'react-native'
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
}) => {
  const hold = (event: GestureResponderEvent) => {
    dropClick(event)
    onHold()
  }
  return (
    <Pressable
      {...rest}
      className="-outline-offset-2" // it may be as wide as the screen
      disabled={!interactionEnabled}
      onPress={onTap}
      // Without any, a hold would count as a tap when the finger leaves.
      onLongPress={holdEnabled ? hold : ignore}
    />
  )
}

/** The finger's click would press what the hold has opened under it. */
function dropClick({ nativeEvent, target }: GestureResponderEvent): void {
  const isTouch = (nativeEvent as unknown as Event).type === 'touchstart'
  const element = target as unknown as Element
  const drop = (event: Event) => event.preventDefault()
  if (isTouch) element.addEventListener('touchend', drop, { once: true, passive: false })
}

const ignore = () => {}
