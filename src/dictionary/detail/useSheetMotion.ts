import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { Animated, Easing, PanResponder } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { useReducedMotion } from '@/ui/useReducedMotion'

const SLIDE_MS = 260
const DRAG_SLOP = 6
/** A drag closes the sheet when it is this long, or this fast in points per millisecond. */
const CLOSING_DRAG = { share: 0.25, speed: 0.8 }

type SheetMotionInputs = {
  isOpen: boolean
  height: number
  onDraggedAway: () => void
  onClosed: () => void
}

/** Slides a sheet in and out, follows a drag downwards, and eases a change of its height. */
export function useSheetMotion({ isOpen, height, onDraggedAway, onClosed }: SheetMotionInputs) {
  const duration = useReducedMotion({ assumed: false }) ? 0 : SLIDE_MS
  const [offset] = useState(() => new Animated.Value(height))
  const [easedHeight] = useState(() => new Animated.Value(height))
  const [draggedAway, setDraggedAway] = useState(false)
  const target = isOpen && !draggedAway ? 0 : height

  const onGone = useEffectEvent(() => {
    setDraggedAway(false)
    if (isOpen) onDraggedAway()
    else onClosed()
  })
  useEffect(() => {
    const slide = slideTo(offset, target, duration)
    slide.start(({ finished }) => finished && target > 0 && onGone())
    return () => slide.stop()
  }, [offset, target, duration, isOpen])

  useEffect(() => {
    const resize = { toValue: height, duration, easing: EASE_OUT, useNativeDriver: false }
    Animated.timing(easedHeight, resize).start()
  }, [easedHeight, height, duration])

  const { panHandlers } = useMemo(
    () =>
      PanResponder.create({
        // At once where no button takes it: a mouse may have left the area with its first move.
        onStartShouldSetPanResponder: () => true,
        onShouldBlockNativeResponder: () => false,
        onMoveShouldSetPanResponderCapture: (_, { dx, dy }) => dy > Math.abs(dx) + DRAG_SLOP,
        onPanResponderTerminationRequest: () => false,
        onPanResponderMove: (_, { dy }) => offset.setValue(Math.max(0, dy)),
        onPanResponderTerminate: () => slideTo(offset, 0, duration).start(),
        onPanResponderRelease(_, { dy, vy }) {
          if (dy > height * CLOSING_DRAG.share || vy > CLOSING_DRAG.speed) setDraggedAway(true)
          else slideTo(offset, 0, duration).start()
        },
      }),
    [offset, height, duration],
  )
  const dimming = useMemo(
    () =>
      offset.interpolate({ inputRange: [0, height], outputRange: [1, 0], extrapolate: 'clamp' }),
    [offset, height],
  )
  // A finger would stop the sheet on its way out, and nobody would hear that it has closed.
  return { offset, dimming, easedHeight, panHandlers: target === 0 ? panHandlers : undefined }
}

const EASE_OUT = Easing.out(Easing.cubic)

const slideTo = (offset: Animated.Value, toValue: number, duration: number) =>
  Animated.timing(offset, { toValue, duration, easing: EASE_OUT, useNativeDriver })
