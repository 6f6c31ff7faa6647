import { useRef } from 'react'
import type { GestureResponderEvent } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/** Tells a press from a drag, in which a control moves along and so stays under the finger. */
export function useUnmovedPress() {
  const press = useRef({ x: 0, y: 0, moved: false })
  return {
    tracking: {
      onPressIn({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
        press.current = { x: pageX, y: pageY, moved: false }
      },
      onPressMove({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
        const travel = Math.hypot(pageX - press.current.x, pageY - press.current.y)
        if (travel >= nativeVisualTokens.wordSwipe.activation) press.current.moved = true
      },
    },
    unlessMoved: (action: () => void) => () => {
      if (!press.current.moved) action()
    },
  }
}
