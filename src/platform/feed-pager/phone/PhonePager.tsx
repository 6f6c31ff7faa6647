import { use, useLayoutEffect, useRef, useState } from 'react'
import type { ComponentRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DimensionValue, ViewProps } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import { dragEnd } from '../../drag-end'
import type { FeedPager } from '../contract'
import { Paging } from '../Paging'
import { directionOf, dragged } from '../Track'
import type { DragRoom } from '../Track'
import { AnimatedTrack } from './AnimatedTrack'
import { PageDistance } from './pageDistance'
import { usePagerDrag } from './usePagerDrag'

type HostView = ComponentRef<typeof View>

/** React Native's views have these parts of a browser's elements, and no type that says so. */
const elementOf = (view: HostView | null) => view as unknown as Element | null

/** "inert" only means something to the browser in which this is tried out. */
const AWAY = { 'aria-hidden': true, inert: true } as ViewProps

/**
 * React places the pages one after the other, and all are moved by the same distance, so that no move
 * draws anything. They have no common view that is moved: Android looks for what scrolls, and for what
 * TalkBack reads, only within a view's own bounds, and that view would soon lie off the screen.
 */
export const PhonePager: FeedPager = (props) => {
  const { pageIds, renderedPageIds, selectedId, children, style, testID } = props
  const isSideways = props.axis === 'horizontal'
  const frame = useRef<HostView>(null)
  const footer = useRef<HostView>(null)

  const ownDistance = use(PageDistance)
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
    room.set(paging.current!.dragRoom)
  })

  const distance = useSharedValue(0)
  const [drag] = useState(() => ({
    onBegin(towards: number) {
      if (!paging.current?.beginDrag(directionOf(towards))) return
      dragEnd.releasePress(elementOf(frame.current))
      room.set(paging.current.dragRoom)
    },
    onEnd(end: { distance: number; speed: number; isCanceled: boolean }) {
      dragEnd.swallowClick()
      paging.current?.drag(end.distance)
      room.set(undefined)
      if (end.isCanceled) paging.current?.cancelDrag()
      else paging.current?.endDrag(end.speed)
    },
  }))
  const pan = usePagerDrag({ isSideways, enabled: props.enabled, position, distance, ...drag })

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
          {renderedPageIds.map((id, child) => {
            const index = pageIds.indexOf(id)
            const isFooter = index < 0
            const place = isFooter ? pageIds.length : index
            const offset: DimensionValue = `${(place - base) * 100}%`
            return (
              <Animated.View
                key={id}
                ref={isFooter ? footer : undefined}
                collapsable={false}
                style={[styles.page, isSideways ? { left: offset } : { top: offset }, moved]}
                {...(!isFooter && id !== selectedId && AWAY)}
              >
                <PageDistance value={ownDistance + Math.abs(place - selectedIndex)}>
                  {children[child]}
                </PageDistance>
              </Animated.View>
            )
          })}
        </View>
      </GestureDetector>
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { position: 'absolute', inset: 0, overflow: 'hidden' },
  page: { position: 'absolute', width: '100%', height: '100%' },
})
