import { requireNativeView, requireOptionalNativeModule } from 'expo'
import { useRef } from 'react'
import { Pressable } from 'react-native'
import type { ClipPressSurface, ClipPressSurfaceProps } from './contract'

/** A finger that goes further swipes, also where no pager takes the swipe. */
const SLOP = 10

const PhonePressSurface: ClipPressSurface = ({
  interactionEnabled,
  holdEnabled,
  onTap,
  onHold,
  ...rest
}) => {
  const start = useRef({ pageX: 0, pageY: 0 })
  return (
    <Pressable
      {...rest}
      disabled={!interactionEnabled}
      onPressIn={({ nativeEvent: { pageX, pageY } }) => {
        start.current = { pageX, pageY }
      }}
      onPress={({ nativeEvent: { pageX, pageY } }) => {
        const { pageX: fromX, pageY: fromY } = start.current
        const isSwipe = Math.hypot(pageX - fromX, pageY - fromY) > SLOP // a key has no place
        if (!isSwipe) onTap()
      }}
      // Without any, a hold would count as a tap when the finger leaves.
      onLongPress={holdEnabled ? onHold : ignore}
    />
  )
}

const ignore = () => {}

export const NativeClipPressSurface: ClipPressSurface = requireOptionalNativeModule('PeltoPlayback')
  ? requireNativeView<ClipPressSurfaceProps>('PeltoPlayback', 'ClipPressSurface')
  : PhonePressSurface
