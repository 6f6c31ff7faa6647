import { useLayoutEffect, useRef, useState } from 'react'
import type { ComponentRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DimensionValue, ViewProps } from 'react-native'
import {
  GestureDetector,
  GestureStateManager,
  State,
  usePanGesture,
} from 'react-native-gesture-handler'
import Animated, {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { dragEnd } from '../../drag-end'
import type { FeedPager } from '../contract'
import { Paging } from '../Paging'
import { directionOf, dragged } from '../Track'
import type { DragRoom } from '../Track'
import { AnimatedTrack } from './AnimatedTrack'

type HostView = ComponentRef<typeof View>

/** Less than this is a press. */
const SLOP = 10
/** React Native's views have these parts of a browser's elements, and no type that says so. */
const elementOf = (view: HostView | null) => view as unknown as Element | null

/** "inert" only means something to the browser in which this is tried out. */
const AWAY = { 'aria-hidden': true, inert: true } as ViewProps

/** React places the pages on a track. The track is moved past it, so that no move draws anything. */
export const PhonePager: FeedPager = (props) => {
  const { pageIds, renderedPageIds, selectedId, children, style, testID } = props
  const isSideways = props.axis === 'horizontal'
  const frame = useRef<HostView>(null)
  const footer = useRef<HostView>(null)

  const selectedIndex = Math.max(0, pageIds.indexOf(selectedId))
  // Pages are placed around the first one: it is in view before anything has been measured.
  const [base] = useState(selectedIndex)
  const position = useSharedValue(base)
  const length = useSharedValue(0)
  /** While it is there, the pages follow the finger, and not `position`. */
  const room = useSharedValue<DragRoom | undefined>(undefined)
  const paging = useRef<Paging>(null)
  useLayoutEffect(() => {
    const lengthOf = (view: Element | null | undefined) => {
      const { width = 0, height = 0 } = view?.getBoundingClientRect() ?? {}
      return isSideways ? width : height
    }
    const pageLength = () => lengthOf(elementOf(frame.current)) || 1
    const footerShare = () => {
      const band = elementOf(footer.current)?.firstElementChild?.firstElementChild
      return lengthOf(band) / pageLength()
    }
    const created = new Paging(new AnimatedTrack(position, { length: pageLength, footerShare }))
    paging.current = created
    return () => created.close()
  }, [isSideways, position])
  useLayoutEffect(() => {
    paging.current!.update(props)
    const { dragRoom } = paging.current!
    if (dragRoom) room.set(dragRoom)
  })

  const begin = (distance: number) => {
    dragEnd.releasePress(elementOf(frame.current))
    if (paging.current?.beginDrag(directionOf(distance))) room.set(paging.current.dragRoom)
  }
  const end = (distance: number, speed: number, isCanceled: boolean) => {
    dragEnd.swallowClick()
    paging.current?.drag(distance)
    room.set(undefined)
    if (isCanceled) paging.current?.cancelDrag()
    else paging.current?.endDrag(speed)
  }
  /** Where the finger came down. */
  const start = useSharedValue({ x: 0, y: 0 })
  /** How far it has gone since, in pixels towards the next page. */
  const distance = useSharedValue(0)
  const pan = usePanGesture({
    maxPointers: 1,
    // By offsets for each direction, a quick slanting swipe would be lost to the pagers of both axes.
    manualActivation: true,
    onTouchesDown({ allTouches }) {
      'worklet'
      const [touch] = allTouches
      if (touch && allTouches.length === 1) start.set({ x: touch.absoluteX, y: touch.absoluteY })
    },
    onTouchesMove({ handlerTag, state, allTouches }) {
      'worklet'
      const [touch] = allTouches
      if (!touch || state === State.ACTIVE) return
      const x = start.get().x - touch.absoluteX
      const y = start.get().y - touch.absoluteY
      if (Math.hypot(x, y) < SLOP) return
      const isLeading = Math.abs(x) > Math.abs(y) === isSideways
      if (!isLeading) return GestureStateManager.fail(handlerTag)
      // Otherwise the page would jump as far as a press may move.
      const slack = (way: number) => Math.sign(way) * Math.min(Math.abs(way), SLOP)
      start.set({ x: start.get().x - slack(x), y: start.get().y - slack(y) })
      GestureStateManager.activate(handlerTag)
      distance.set(isSideways ? x - slack(x) : y - slack(y))
      scheduleOnRN(begin, isSideways ? x : y)
      cancelAnimation(position) // at once: the script would find it further on
    },
    onUpdate({ absoluteX, absoluteY }) {
      'worklet'
      distance.set(isSideways ? start.get().x - absoluteX : start.get().y - absoluteY)
    },
    onDeactivate({ canceled, velocityX, velocityY }) {
      'worklet'
      const speed = -(isSideways ? velocityX : velocityY) / 1000
      scheduleOnRN(end, distance.get(), speed, canceled)
    },
  })

  // The finger and the slides are followed without the script, which may be drawing the next page.
  const moved = useAnimatedStyle(() => {
    const follows = room.get()
    const at = follows ? dragged(distance.get() / length.get(), follows) : position.get()
    const offset = (base - at) * length.get()
    return { transform: [isSideways ? { translateX: offset } : { translateY: offset }] }
  })

  return (
    <View testID={testID} style={style}>
      <GestureDetector gesture={pan}>
        <View
          ref={frame}
          collapsable={false}
          style={styles.frame}
          onLayout={({ nativeEvent: { layout } }) =>
            length.set(isSideways ? layout.width : layout.height)
          }
        >
          <Animated.View style={[StyleSheet.absoluteFill, moved]}>
            {renderedPageIds.map((id, child) => {
              const index = pageIds.indexOf(id)
              const isFooter = index < 0
              const place = (isFooter ? pageIds.length : index) - base
              const offset: DimensionValue = `${place * 100}%`
              return (
                <View
                  key={id}
                  ref={isFooter ? footer : undefined}
                  collapsable={false}
                  style={[styles.page, isSideways ? { left: offset } : { top: offset }]}
                  {...(!isFooter && id !== selectedId && AWAY)}
                >
                  {children[child]}
                </View>
              )
            })}
          </Animated.View>
        </View>
      </GestureDetector>
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { position: 'absolute', inset: 0, overflow: 'hidden' },
  page: { position: 'absolute', width: '100%', height: '100%' },
})
