import { useCallback, useEffect, useLayoutEffect, useRef } from 'react'
import type { LayoutChangeEvent, SectionList } from 'react-native'
import { useAnimatedScrollHandler, useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { PathNode } from '@/course/model/courseDirectory'
import { useHapticScope } from '@/ui/haptics'
import { useScrollGestures } from '@/ui/useScrollGestures'
import { useStableActions } from '@/ui/useStableActions'
import { PATH_UNIT, withMarker, type PathUnitMarker } from './pathUnit'
import type { PathMotion } from './usePathMotion'
import type { PathUnit, PathUnitsLayout } from './usePathUnits'

type Options = { motion: PathMotion; layout: PathUnitsLayout; onDrag: () => void }
type Viewables = { viewableItems: { key: string; isViewable: boolean }[] }

/** Joins one level's list to the scroller, and to the header that follows its offset. */
export function usePathListScroll({ motion, layout, onDrag }: Options) {
  const { scroller, sequence, live } = motion
  const list = useRef<SectionList<PathNode, PathUnit>>(null)
  useLayoutEffect(
    () =>
      scroller.attach({
        scrollToRow: (row) => list.current?.scrollToLocation(row),
        jumpTo: (y) => list.current?.getScrollResponder()?.scrollTo({ y, animated: false }),
      }),
    [scroller],
  )

  const scrollY = useSharedValue(0)
  const interacting = useSharedValue(false)
  const completionScrolling = useSharedValue(false)
  const isMovingOn = live && sequence?.phase === 'move'
  useEffect(() => completionScrolling.set(isMovingOn), [completionScrolling, isMovingOn])
  // A fling that something else has cut short never reports its end.
  useEffect(() => {
    if (!live || sequence) interacting.set(false)
  }, [interacting, live, sequence])

  const { scrollActivity } = scroller
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => {
    scrollY.set(contentOffset.y)
    if (completionScrolling.get()) scheduleOnRN(scrollActivity)
  })

  const gestures = useScrollGestures(list, {
    onDragBegin() {
      interacting.set(true)
      scroller.beginDrag()
      motion.cancel()
      onDrag()
    },
    onDragEnd({ flings }) {
      interacting.set(flings)
      scroller.setScrolling(false)
    },
    onFlingBegin: () => scroller.setScrolling(true),
    onFlingEnd() {
      interacting.set(false)
      scroller.setScrolling(false)
      scroller.checkArrival()
    },
  })

  const haptics = useHapticScope(live)
  const lastTick = useRef(-Infinity)
  const { onBoundary, ...reports } = useStableActions({
    onBoundary() {
      const now = Date.now()
      if (!interacting.get() || now - lastTick.current < PATH_UNIT.feedbackIntervalMs) return
      lastTick.current = now
      haptics.capture().emit('selection', 'learning-path-unit')
    },
    onLayout: ({ nativeEvent }: LayoutChangeEvent) =>
      scroller.measured({ list: nativeEvent.layout.height }),
    onContentSizeChange: (_width: number, content: number) => scroller.measured({ content }),
    onViewableItemsChanged: ({ viewableItems }: Viewables) =>
      scroller.setViewable(
        viewableItems.filter(({ isViewable }) => isViewable).map(({ key }) => key),
      ),
  })

  const { markers, collectMarker } = useMarkers(layout.unitByHeadingCell)
  return {
    listProps: {
      ref: list,
      onScroll,
      onScrollToIndexFailed: scroller.approach,
      ...gestures,
      ...reports,
    },
    headerProps: { scrollY, markers, interacting, onBoundary },
    collectMarker,
  }
}

function useMarkers(unitByHeadingCell: ReadonlyMap<number, number>) {
  const markers = useSharedValue<readonly PathUnitMarker[]>([])
  // What was handed to the interface thread can't be read back at once.
  const measured = useRef<readonly PathUnitMarker[]>([])
  const collectMarker = useCallback(
    (cell: number, top: number, height: number) => {
      const index = unitByHeadingCell.get(cell)
      if (index === undefined) return
      const next = withMarker(measured.current, { index, y: top + height / 2 })
      if (next !== measured.current) markers.set((measured.current = next))
    },
    [unitByHeadingCell, markers],
  )
  return { markers, collectMarker }
}
