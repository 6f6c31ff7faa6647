import { useEffect, useState } from 'react'
import { usePanGesture, type NativeGesture } from 'react-native-gesture-handler'
import { useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { dragEnd } from '@/platform/drag-end'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { dragOffset, releaseRow, restingOffset, type RowPanel } from './rowSwipe'

type RowSwipeOptions = RowPanel & {
  enabled: boolean
  reduced: boolean
  scrollGesture?: NativeGesture
  onSwiped: () => void
  onActionsOpen?: (isOpen: boolean) => void
}

const { activation, settleMs, reducedDurationMs } = nativeVisualTokens.wordSwipe
const { swallowClick } = dragEnd

/** Moves a row's content with the finger: to the left for its status, to the right for its panel. */
export function useRowSwipe(options: RowSwipeOptions) {
  const { enabled, canAdd, isOpen, scrollGesture, onSwiped, onActionsOpen } = options
  const duration = options.reduced ? reducedDurationMs : settleMs
  const offset = useSharedValue(restingOffset(isOpen))
  // The gesture's own translation begins only where it activates.
  const origin = useSharedValue({ x: 0, y: 0 })
  const [wasTouched, setWasTouched] = useState(false)

  useEffect(() => {
    const rest = restingOffset(isOpen)
    if (offset.get() !== rest) offset.set(withTiming(rest, { duration }))
  }, [offset, isOpen, duration])

  const pan = usePanGesture({
    enabled,
    maxPointers: 1,
    // @ts-expect-error In browsers a finger couldn't scroll the list. The detector's own property of this
    // name is lost with the next change of the gesture, and the types of this one are missing.
    touchAction: 'pan-y',
    activeOffsetX: [-activation, activation],
    failOffsetY: [-activation, activation],
    block: scrollGesture,
    onBegin({ absoluteX, absoluteY }) {
      'worklet'
      origin.set({ x: absoluteX, y: absoluteY })
      scheduleOnRN(setWasTouched, true)
    },
    onUpdate({ absoluteX }) {
      'worklet'
      offset.set(dragOffset(absoluteX - origin.get().x, { canAdd, isOpen }))
    },
    onDeactivate({ canceled, absoluteX, absoluteY }) {
      'worklet'
      const travel = { x: absoluteX - origin.get().x, y: absoluteY - origin.get().y }
      const outcome = canceled ? { toggles: false, isOpen } : releaseRow(travel, { canAdd, isOpen })
      scheduleOnRN(swallowClick)
      if (outcome.toggles) scheduleOnRN(onSwiped)
      offset.set(withTiming(restingOffset(outcome.isOpen), { duration }))
      if (onActionsOpen && outcome.isOpen !== isOpen) scheduleOnRN(onActionsOpen, outcome.isOpen)
    },
  })
  return { offset, pan, wasTouched }
}
