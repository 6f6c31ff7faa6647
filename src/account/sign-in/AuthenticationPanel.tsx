import { useMemo, useState, type ReactNode } from 'react'
import { Animated, PanResponder, type LayoutChangeEvent } from 'react-native'
import { withUniwind } from 'uniwind'
import { useNativeDriver } from '@/platform/animation-driver'
import { authenticationStyles } from './authenticationStyles'

const Sheet = withUniwind(Animated.View)

/** A pull has to go this far, and more down than sideways, before the sheet follows the finger. */
const CLAIM_DISTANCE = 8
/** How far a flick would still carry the sheet: this many milliseconds at its last speed. */
const FLICK_MS = 100

type Props = {
  children: ReactNode
  onClose?: () => void
  disabled: boolean
  /** How far the list inside is scrolled. Only at its top does a pull move the sheet. */
  scrollOffset?: number
}

/** The bottom sheet of the first step. Pulled down by half, it closes. */
export function AuthenticationPanel({ children, onClose, disabled, scrollOffset = 0 }: Props) {
  const [offset] = useState(() => new Animated.Value(0))
  const [height, setHeight] = useState(0)

  const pan = useMemo(() => {
    const springBack = () => Animated.spring(offset, { toValue: 0, useNativeDriver }).start()
    return PanResponder.create({
      onMoveShouldSetPanResponder: (_, { dx, dy }) =>
        Boolean(onClose) &&
        !disabled &&
        scrollOffset <= 0 &&
        dy > CLAIM_DISTANCE &&
        dy > Math.abs(dx),
      onPanResponderMove: (_, { dy }) => offset.setValue(Math.max(0, dy)),
      onPanResponderRelease: (_, { dy, vy }) => {
        if (!closesPanel({ distance: dy, velocity: vy, height })) return springBack()
        onClose?.()
        offset.setValue(0)
      },
      onPanResponderTerminate: springBack,
    })
  }, [offset, onClose, disabled, scrollOffset, height])

  return (
    <Sheet
      {...pan.panHandlers}
      className={authenticationStyles.panel}
      style={{ transform: [{ translateY: offset }] }}
      onLayout={({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height)}
    >
      {children}
    </Sheet>
  )
}

type Pull = { distance: number; /** Points per millisecond. */ velocity: number; height: number }

export function closesPanel({ distance, velocity, height }: Pull): boolean {
  return height > 0 && (distance + velocity * FLICK_MS) / height > 0.5
}
