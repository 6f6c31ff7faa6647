import { useLayoutEffect, useMemo } from 'react'
import { GestureStateManager, usePanGesture } from 'react-native-gesture-handler'
import type { PanGesture, PanGestureConfig } from 'react-native-gesture-handler'
import { cancelAnimation, useSharedValue } from 'react-native-reanimated'
import type { SharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { speedAt, withSample } from '../dragSpeed'
import type { DragSample } from '../dragSpeed'
import { keptTouch } from './keptTouch'

/** Less than this is a press. */
const SLOP = 10

type PagerDrag = {
  isSideways: boolean
  enabled: boolean
  /** Where the pages are. A finger stops their slide. */
  position: SharedValue<number>
  /** How far the finger has gone, in pixels towards the next page. */
  distance: SharedValue<number>
  /** Also for a disabled pager, which doesn't follow. This and `onEnd` never change. */
  onBegin: (distance: number) => void
  onEnd: (drag: { distance: number; speed: number; isCanceled: boolean }) => void
}

/** The pagers of both axes see the same touches. The one whose axis leads takes the drag. */
export function usePagerDrag(pager: PagerDrag): PanGesture {
  const { isSideways, position, distance, onBegin, onEnd } = pager
  const enabled = useSharedValue(pager.enabled)
  useLayoutEffect(() => enabled.set(pager.enabled), [enabled, pager.enabled])
  /** Where the finger came down. */
  const start = useSharedValue({ x: 0, y: 0 })
  const samples = useSharedValue<readonly DragSample[]>([])
  /** The gesture's own state follows a move later on an iPhone, or never for a short flick. */
  const drag = useSharedValue<'undecided' | 'followed' | 'left'>('undecided')

  // Each new record makes a phone set up the gesture anew, also under a finger.
  const config = useMemo<PanGestureConfig>(() => {
    const follow = ({ absoluteX, absoluteY }: { absoluteX: number; absoluteY: number }) => {
      'worklet'
      const gone = isSideways ? start.get().x - absoluteX : start.get().y - absoluteY
      distance.set(gone)
      samples.set(withSample(samples.get(), { distance: gone, time: Date.now() }))
    }
    return {
      maxPointers: 1,
      // By offsets for each direction, a quick slanting swipe would be lost to the pagers of both axes.
      manualActivation: true,
      onTouchesDown({ allTouches }) {
        'worklet'
        const [touch] = allTouches
        if (!touch || allTouches.length > 1) return
        keptTouch.set('none')
        drag.set('undecided')
        start.set({ x: touch.absoluteX, y: touch.absoluteY })
        samples.set([{ distance: 0, time: Date.now() }])
      },
      onTouchesMove({ handlerTag, allTouches }) {
        'worklet'
        const [touch] = allTouches
        if (!touch || drag.get() === 'left') return
        if (drag.get() === 'followed') return follow(touch)
        const x = start.get().x - touch.absoluteX
        const y = start.get().y - touch.absoluteY
        if (Math.hypot(x, y) < SLOP) return
        drag.set('left')
        const isLeading = Math.abs(x) > Math.abs(y) === isSideways
        const kept = keptTouch.get()
        const isKept = kept === 'all' || kept === (isSideways ? 'x' : 'y')
        if (!isLeading || isKept) return GestureStateManager.fail(handlerTag)
        const along = isSideways ? x : y
        scheduleOnRN(onBegin, along)
        // Once active, it would take the touch from what lies over a disabled pager, and is dragged too.
        if (!enabled.get()) return GestureStateManager.fail(handlerTag)
        // Otherwise the page would jump as far as a press may move.
        const slack = Math.sign(along) * Math.min(Math.abs(along), SLOP)
        start.set({
          x: start.get().x - (isSideways ? slack : 0),
          y: start.get().y - (isSideways ? 0 : slack),
        })
        distance.set(along - slack)
        drag.set('followed')
        GestureStateManager.activate(handlerTag)
        cancelAnimation(position) // at once: the script would find it further on
      },
      // The gesture's own speed is 0 where touches come seldom.
      onFinalize({ canceled }) {
        'worklet'
        if (drag.get() !== 'followed') return
        drag.set('undecided')
        const speed = speedAt(Date.now(), samples.get())
        scheduleOnRN(onEnd, { distance: distance.get(), speed, isCanceled: canceled })
      },
    }
  }, [isSideways, position, distance, onBegin, onEnd, enabled, start, samples, drag])
  return usePanGesture(config)
}
